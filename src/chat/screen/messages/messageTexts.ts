export { describeMessage, quotedWords } from '@/chat/engine/summaries/messageTexts'
