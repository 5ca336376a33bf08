/** 以后叫我老王 · 你记得我什么 */
import { remember, reviewMemories, tellMemories } from '../tools/memoryTools.ts'
import { recall } from '../tools/recallTools.ts'
import { ASK_MEMORY } from './keepWishes.ts'
import { does, says, type Wish } from './Wish.ts'

/**
 * Sends sentences about what the assistant should remember, or already knows, to the memory tools,
 * taking the content or the question from the groups of the pattern that matched.
 */
export const memoryWishes: readonly Wish[] = [
  {
    // 叫我起床 is no name.
    heard: /^((?:以后|你可以|你就)(?!.*(?:起|醒|[?？吗])))?叫我/,
    // A bare 叫我 is kept only as an answer to ASK_MEMORY; otherwise it needs 以后, 你可以 or 你就 in
    // front.
    lead: ({ text, question }, [, isName]) =>
      isName || question === ASK_MEMORY ? does(remember, { content: text }) : undefined,
  },
  {
    heard: /要记住的是[：:]\s*([^]*)$|^想让你更懂我：先问我/,
    // Without words after the colon, or after 先问我, the user is asked first.
    lead: (_, [, words]) => (words ? does(remember, { content: words }) : says(ASK_MEMORY)),
  },
  { heard: /(?:回顾|梳理|整理|检查)[^。]{0,12}长期记忆/, lead: () => does(reviewMemories, {}) },
  {
    heard:
      /你(?:都|还)*(?:记得|记[住下]?了?|知道|了解)(?:关于)?我?(?:的)?(?:些|什么|啥|哪些|多少)|你还?(?:记得|了解|认识)我(?:吗|么)/,
    lead: () => does(tellMemories, {}),
  },
  {
    heard: /^你?还?记得(我(?!们)[^，。]{2,20}?)(?:[吗么嘛][?？]?|[?？])$/,
    lead: (_, [, question]) => does(recall, { question: question! }),
  },
]
