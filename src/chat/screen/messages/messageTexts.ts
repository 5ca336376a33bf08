export { quotedWords } from '@/chat/engine/summaries/messageTexts'
