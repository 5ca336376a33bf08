/** Handles requests about the look of the app and about 小汐's voice and style, and the user's name. */
import type { BuiltinThemeId } from '../../../src/shell/theme/builtinThemes.ts'
import { nameColors, readColors } from '../../resources/themeColors.ts'
import { nameOfUser } from '../../settings/nameOfUser.ts'
import { TAB_NAMES } from '../../settings/navLayout.ts'
import { applyTheme, createTheme, moveNavTab, restoreLook } from '../../tools/appearanceTools.ts'
import { callUser, setManner, type SpeakingStyle } from '../../tools/assistantStyleTools.ts'
import { setVoice } from '../../tools/deviceTools.ts'
import type { MessageContext } from '../MessageContext.ts'
import { parseNumber } from '../parsing/parseNumber.ts'
import { DETAILS_SEPARATOR, questionReply, textReply, toolReply, type Reply } from '../Reply.ts'

/**
 * The first match wins, so the order matters: 粉红 gives rose because 粉 comes before 红, and 深绿色
 * gives forest because the colours come before dark and light.
 */
const THEMES: readonly [RegExp, BuiltinThemeId][] = [
  [/绿|森林/, 'forest'],
  [/粉/, 'rose'],
  [/红/, 'crimson'],
  [/灰/, 'graphite'],
  [/[黄橙橘金暖]|琥珀/, 'amber'],
  [/紫/, 'purple'],
  [/[深暗黑夜]/, 'dark'],
  [/[浅白亮]/, 'light'],
]
export const themeIn = (text: string) => THEMES.find(([words]) => words.test(text))?.[1]

/** Matches a request to move a tab: 把记忆放到第二个 */
const TO_PLACE = new RegExp(`^把?(${TAB_NAMES.join('|')})(?:标签|页)?[放移挪]到?第([一二三四五六七八九\\d])个?`)
export function handleTabMove({ text }: MessageContext): Reply | undefined {
  const [, tab, place = ''] = TO_PLACE.exec(text) ?? []
  return tab ? toolReply(moveNavTab, { tab, place: parseNumber(place) }) : undefined
}

/** Matches a look that the user doesn't want: 关闭深色模式 · 绿色不好看 */
const IS_UNWANTED = /关|退出|不|别/

export function handleTheme({ text }: MessageContext): Reply {
  // This comes first because such a message may also name a look: 换回浅色 calls restoreLook instead
  // of applying light.
  if (/撤销|换回/.test(text)) return toolReply(restoreLook, {})
  const named = themeIn(text)
  // Turning down dark means light: 关闭深色模式 names dark and contains 关. Other unwanted looks, such as
  // 绿色不好看, have no such counterpart, so theme stays undefined and the user is asked.
  const theme = !IS_UNWANTED.test(text) ? named : named === 'dark' ? 'light' : undefined
  if (theme) return toolReply(applyTheme, { theme })
  // An unwanted colour must not become a new theme, so the list stays empty then.
  const colors = IS_UNWANTED.test(text) ? [] : readColors(text).slice(0, 2)
  if (colors.length) return toolReply(createTheme, { name: nameColors(text), colors, isDark: false })
  return { question: '想换成哪一种？', choices: ['换成绿色的主题', '换成浅色', '换成深色'] }
}

export function handleVoice({ text }: MessageContext): Reply {
  // 慢了 complains that the voice is slow, so it means faster, while 慢一点 means slower. 太快 has to be
  // tested before 快, or 太快了 would speed the voice up.
  const rate = /慢(?!了)|太快|听不清/.test(text) ? '慢一点' : /快|慢了/.test(text) ? '快一点' : undefined
  if (rate || /正常|原来|恢复/.test(text)) return toolReply(setVoice, { rate: rate ?? '正常' })
  return textReply('朗读的声音在[语音播报](/profile/voice-settings)里选。')
}

/**
 * Complaints lead to the opposite style: 太长 gives concise and 太凶 gives warm. The first match wins,
 * so 少用表情 gives plain, although 少 alone gives concise.
 */
const MANNERS: readonly [RegExp, SpeakingStyle][] = [
  [/表情|符号|笑脸|emoji/i, 'plain'],
  [/短|简|少|啰|废话|直接|太长/, 'concise'],
  [/详细|具体|多说/, 'detailed'],
  [/温柔|耐心|太凶|冷/, 'warm'],
  [/幽默|逗|风趣/, 'humorous'],
  [/正经|专业|严/, 'professional'],
  [/随意|随便|活泼|轻松|可爱|热情|朋友|客套|客气|官方|人话/, 'lively'],
]
export function handleSpeakingStyle({ text }: MessageContext): Reply {
  const manner = MANNERS.find(([words]) => words.test(text))?.[1]
  if (manner) return toolReply(setManner, { manner })
  return { question: '想让我怎么说话？', choices: ['说话简短一点', '说话温柔一点', '说话随意一点'] }
}

/**
 * matchAll throws without the g flag. The lazy group leaves out the ending, so 叫我小雨就行 gives 小雨.
 */
const NAME =
  /(?<!别|不要|不用|莫)(?:叫|称呼|喊)[我俺]?(?:为|做)?([^，,。！!\s]{1,8}?)(?:就[行好可]以?|[吧呀哦吗?？])*(?=$|[，,。！!\s])/g
/**
 * Limits an answer that is taken as the name itself because neither NAME nor IS_NAMED matches it.
 * Those two capture at most 8 characters.
 */
const MAX_NAME_LENGTH = 20
/** Matches 我是 with a name, but not 我是做审计的. */
const IS_NAMED = /我(?:是|名字是)([^，,。！!\s]{1,8})(?<!的)(?=$|[，,。！!\s])/
const ASKS_NAME = /什么|啥/

export function handleUserName({ world, userId, text }: MessageContext): Reply {
  const known = nameOfUser(world, userId)
  if (known && ASKS_NAME.test(text)) return textReply(`你是${known}，我记着呢。`)
  const [told = '', answer] = text.split(DETAILS_SEPARATOR)
  // 我叫什么 would match NAME with 什么 as the name. If no name is known yet, the empty text leads to
  // the question instead.
  const words = answer ?? (ASKS_NAME.test(told) ? '' : told)
  // Of several names the last one is used: 我叫林小雨，叫我小雨就行
  const [, name = answer?.slice(0, MAX_NAME_LENGTH)] = [...words.matchAll(NAME)].at(-1) ?? IS_NAMED.exec(words) ?? []
  return name ? toolReply(callUser, { name }) : questionReply('想让我怎么叫你？')
}
