/** 帮我创建一个技能: two questions, whose answers make it. */
import { createUserSkill } from '../tools/skillTools.ts'
import { does, says, type Wish } from './Wish.ts'

export const ASK_FLOW = '好，我们一起整理。这个流程是做什么的？按顺序说说你平时怎么做。'
const ASK_WHEN = '明白了。什么时候该用它？说一两个场景或关键词就行。'

export const skillWishes: readonly Wish[] = [
  {
    heard:
      /^(?:小汐|请|帮我|我想|我要|[，,\s])*(?:创建|新建|建|做|加|写|整理)(?:一?个|一项|条)?(?:新的?|自己的|我的)?技能/,
    lead: () => says(ASK_FLOW),
  },
  {
    after: ASK_FLOW,
    takesAll: true,
    lead: () => says(ASK_WHEN),
  },
  {
    after: ASK_WHEN,
    takesAll: true,
    // The latest earlier words are the steps, and the present ones tell when to use them. With
    // nothing earlier, the same text fills both fields.
    lead: ({ text, earlier: [flow = text] }) => does(createUserSkill, { flow, whenToUse: text }),
  },
]
