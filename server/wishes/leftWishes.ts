/** 还有谁没打 · 还差哪些没带 · 我还有啥没干: what is left of all, or of the list that was spoken of. */
import { tellOpen } from '../tools/todoTools.ts'
import { lastNaming } from './findTodos.ts'
import { readWhen } from './readWhen.ts'
import { does, type Wish } from './Wish.ts'

const WHAT = '(?:哪|什么|啥|谁|几(?=[样个件份]))(?:[样个件份些位]|东西|事情?|活儿?|人|地方)*'
const LEFT = new RegExp(
  `^(?=.{3,20}$)(?:那|现在|我们?|这下|[，,])*(?:还|就)?(?:[剩差缺欠]|有)?(?:下|着|了)?(?:的|的?是)?${WHAT}([^，,没]{0,6}?)(?:(?:还)?没(?:有)?([^，,]{0,4}?))?(?:来着|[了吗呢啊呀的嘛])*[?？]*$`,
)

export const leftWishes: readonly Wish[] = [
  {
    heard: LEFT,
    lead(hearing, [said = '', thing = '', left = '']) {
      const verb = left.slice(0, 1)
      const stands = (words: string | undefined) =>
        !!words && hearing.todos().some(({ title }) => title.includes(words))
      if (!/[剩差缺欠没]/.test(said) || (!verb && !/[剩差缺欠]/.test(said))) return undefined
      // 谁还没给我钱
      if (/[给还转]我/.test(said)) return undefined
      // 还剩啥作业没写 asks for no other things.
      if (readWhen(said, hearing.clock).day || (thing && !stands(thing))) return undefined
      // 还差哪份, of what was ticked off a moment ago
      const [, list] = /「([^：」]{2,12}：)/.exec(lastNaming(hearing)) ?? []
      const isAny = !thing && /[弄做干办搞完]/.test(verb)
      return does(tellOpen, { about: isAny ? undefined : [thing, list, verb].find(stands) })
    },
  },
]
