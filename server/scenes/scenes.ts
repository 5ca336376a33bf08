/**
 * Scene words, such as `#error`. When the user types one in the chat, the reply plays a situation that the app must
 * handle, such as a lost connection.
 */
import { randomUUID } from 'node:crypto'
import { reloadHistoryInApp } from '../assistant/backgroundTasks.ts'
import { FEATURES } from '../features.ts'
import { mediaOf, mediaUrlAt, TEN_YEARS } from '../media.ts'
import type { World } from '../World.ts'
import { cardMakers } from './cards.ts'
import { drawPicture } from './drawPicture.ts'
import { longText, markdownText } from './longTexts.ts'
import { sampleGoal, sampleTodos } from './sampleRecords.ts'
import type { Scene } from './Scene.ts'

const cardToken = (type: string, key: unknown) => `[[card:${type}:${String(key)}]]`

const OWN_SCENES: Record<string, Scene> = {
  '#help': {
    about: '列出所有口令',
    play: (writer) =>
      writer.say(
        Object.entries({ ...scenes(), [REFUSE]: { about: '还没开始回答就被拒绝' } })
          .map(([word, { about }]) => `- \`${word}\` ${about}`)
          .join('\n'),
        { letters: 12 },
      ),
  },
  '#card': {
    about: '卡片，后面可跟种类；不写就是 goal，all 是全部，list 列出种类',
    async play(writer, rest) {
      const makers = cardMakers()
      if (rest === 'list') return writer.say(Object.keys(makers).join(' '))
      const kinds = rest === 'all' ? Object.keys(makers) : [makers[rest] ? rest : 'goal']
      await writer.say('弄好了，你看看合不合适。')
      let isAnyQuiet = false
      for (const kind of kinds) {
        const { event, card } = makers[kind]!(writer)
        writer.card(event, card)
        isAnyQuiet ||= !event
        await writer.wait(200)
      }
      if (isAnyQuiet) reloadHistoryInApp(writer)
    },
  },
  '#inline': {
    about: '卡片嵌在文字中间',
    async play(writer) {
      const goal = sampleGoal(writer)
      const todo = sampleTodos(writer)
      writer.inlineCard(goal.event, goal.card)
      await writer.say(`先立一个小目标：\n\n${cardToken('goal', goal.card.id)}\n\n`)
      writer.inlineCard(todo.event, todo.card)
      await writer.say(`今天从这两件开始就好：\n\n${cardToken('todo', todo.card.anchorDate)}\n\n慢慢来。`)
    },
  },
  '#ui-error': {
    about: '生成的界面失败',
    async play(writer) {
      const id = randomUUID()
      await writer.say(`我画给你看：\n\n[[ui:${id}]]\n\n`)
      writer.event('ui_start', { id })
      await writer.wait(500)
      writer.event('ui_error', { id })
      await writer.say('没画成，我还是用文字说吧。')
    },
  },
  '#think': {
    about: '先想一会儿，进度行互相替换',
    async play(writer) {
      const steps = [
        '查看最近写了什么',
        '\n⏳ 正在翻日记，请稍候…',
        '\n查到 2 篇日记\n• 江边的雾\n• 出门走走',
        '\n⏳ 正在对照目标，请稍候…',
        '\n分析完成',
      ]
      await writer.think(steps, ['search_diaries'])
      await writer.say('这周你提到最多的是“想出门走走”。要不就今晚？')
    },
  },
  '#tool': {
    about: '工具结果；可写工具名和参数，如 #tool control_app_focus {"action":"start","minutes":5}',
    async play(writer, rest) {
      const [, name = 'show_app_voice_preferences', json = '{}'] = /^([a-z_]+)?\s*(\{.*\})?$/s.exec(rest) ?? []
      await writer.think(['我来操作一下。'], [name])
      writer.event('tool_result', { name, success: true, result: { success: true, data: parseRecord(json) } })
      await writer.say('好了，已经帮你处理。')
    },
  },
  '#tool-fail': {
    about: '整理日记失败',
    async play(writer) {
      await writer.say('我来整理今天的日记……')
      const error = '今天的随记暂时读不到，请稍后再试'
      writer.event('tool_result', { name: 'create_diary', success: false, result: { success: false, error }, error })
      writer.replaceText(`❌ ${error}`)
    },
  },
  '#tool-empty': {
    about: '没有随记，无法整理日记',
    async play(writer) {
      const result = { success: true, noContent: true }
      writer.event('tool_result', { name: 'create_diary', success: true, result, noContent: true })
      writer.replaceText('📝 今天还没有随记内容，无法整理日记。你可以先记录一些随记，然后再来整理哦～')
    },
  },
  '#image': {
    about: '画一张图',
    async play(writer) {
      const { world, turn } = writer
      await writer.say('好，我画一张傍晚的海。\n\n')
      writer.event('image_creating', { size: '480x320' })
      await writer.wait(2500)
      const bytes = drawPicture()
      const fields = { type: 'image', filename: '傍晚的海.png', mimeType: 'image/png', size: bytes.length }
      const picture = mediaOf(world).insert(turn.userId, { ...fields, width: 480, height: 320 })
      await world.files.write(picture.id, bytes)
      writer.event('images', { imageIds: [picture.id] })
      await writer.say(`![傍晚的海](${mediaUrlAt(world, turn.origin, picture.id, TEN_YEARS)})`, { letters: 400 })
    },
  },
  '#markdown': { about: '各种排版', play: (writer) => writer.say(markdownText, { letters: 6, pause: 30 }) },
  '#long': {
    about: '很长的回答，后面可写字数，默认 20000',
    play: (writer, rest) => writer.say(longText(Number(rest) || 20_000), { letters: 40, pause: 20 }),
  },
  '#slow': {
    about: '过很久才开始，说得也慢',
    async play(writer) {
      await writer.wait(6000)
      await writer.say('抱歉，让你久等了。我想了想，还是慢一点说比较好。', { letters: 1, pause: 350 })
    },
  },
  '#error': {
    about: '说到一半出错',
    endsOpen: true,
    async play(writer) {
      await writer.say('让我看看')
      writer.event('error', { message: '小汐暂时无法回复，请稍后再试' })
    },
  },
  '#error-before': {
    about: '还没收下这句话就出错',
    isEarly: true,
    endsOpen: true,
    play: async (writer) => writer.event('error', { message: '小汐暂时无法回复，请稍后再试' }),
  },
  '#break-before': {
    about: '还没收下这句话就断线',
    isEarly: true,
    endsOpen: true,
    play: async (writer) => writer.loseConnection(),
  },
  '#break-after': {
    about: '说到一半断线；回答仍会说完并保存',
    async play(writer) {
      await writer.say('这句话你可能只听到一半，')
      writer.loseConnection()
      await writer.say('不过我说完了，回来就能看到。')
    },
  },
  '#no-done': { about: '没有结束标记就结束', endsOpen: true, play: (writer) => writer.say('我说到这里就') },
}

/**
 * This must be a function, because `FEATURES` isn't defined yet while this file is loaded: the features import files of
 * this folder.
 */
const scenes = (): Record<string, Scene> =>
  Object.assign(Object.create(null), OWN_SCENES, ...FEATURES.map((feature) => feature.scenes))

/** A message with this word is refused before the event stream is opened. */
export const REFUSE = '#refuse'

export function findScene({ playsScenes }: World, text: string): { scene: Scene; rest: string } | undefined {
  if (!playsScenes) return undefined
  const [, word = '', rest = ''] = /^(#[a-z-]+)\s*(.*)$/s.exec(text.trim()) ?? []
  const scene = scenes()[word]
  return scene && { scene, rest: rest.trim() }
}

function parseRecord(json: string): unknown {
  try {
    return JSON.parse(json)
  } catch {
    return {}
  }
}
