import {
  CJK_STOP_CHARS,
  CJK_STOP_WORDS,
  DEFAULT_CLOUD_SKILLS,
  LATIN_STOP_WORDS,
  SCENE_SKILL_HINTS,
  SKILL_KEYWORD_ROUTES,
} from './skillHints'
import type { SkillPickerItem } from './useSkillCatalogue'

export interface SkillRecommendContext {
  /** The text in the composer. */
  query: string
  /** The section of the page, such as "tasks". */
  scene: string
}

export interface RankedSkill extends SkillPickerItem {
  /** Why the skill is recommended, as text for the user. */
  reason: string
  score: number
}

const MAX_QUERY_LENGTH = 400
const MAX_TOKENS = 24
const MIN_SCORE = 3

const plain = (text = ''): string => text.trim().toLowerCase()
const byName = (a: SkillPickerItem, b: SkillPickerItem) => a.name.localeCompare(b.name, 'zh-CN')
const isOwn = ({ source }: SkillPickerItem) => source === 'user'

/** Returns the skills that match the user's text and the current page, best first. */
export function rankSkills(
  skills: readonly SkillPickerItem[],
  { query, scene }: SkillRecommendContext,
  limit = 4,
): RankedSkill[] {
  const usable = skills.filter((skill) => !isOwn(skill) || skill.enabled !== false)
  const wanted = plain(query).slice(0, MAX_QUERY_LENGTH)
  const hint = SCENE_SKILL_HINTS[scene.trim()]
  if (!wanted) return usualSkills(usable, hint).slice(0, limit)

  const tokens = tokensOf(wanted)
  return usable
    .flatMap((skill) => {
      const isInScene = hint?.slugs.includes(skill.slug) ?? false
      const hits = tokens.map((token) => [token, tokenScore(skill, token)] as const).filter(([, score]) => score > 0)
      const score =
        hits.reduce((sum, [, points]) => sum + points, 0) +
        phraseScore(skill, wanted) +
        (isOwn(skill) ? 1 : 0) +
        (isInScene ? 2.5 : 0)
      if (score < MIN_SCORE) return []
      const words = hits.map(([token]) => token).filter((token) => token.length > 1)
      return [{ ...skill, score, reason: reasonFor(skill, words, isInScene ? hint?.reason : undefined) }]
    })
    .sort((a, b) => b.score - a.score || Number(isOwn(b)) - Number(isOwn(a)) || byName(a, b))
    .slice(0, limit)
}

/** Recommendations for an empty composer: skills for the current page, then the user's own, then the default ones. */
function usualSkills(usable: readonly SkillPickerItem[], hint: (typeof SCENE_SKILL_HINTS)[string]): RankedSkill[] {
  const official = (slugs: readonly string[] = []) =>
    slugs.flatMap((slug) => usable.find((skill) => !isOwn(skill) && skill.slug === slug) ?? [])
  const offers = [
    ...official(hint?.slugs).map((skill) => ({ skill, reason: `${hint?.reason} · 官方技能` })),
    ...usable
      .filter(isOwn)
      .sort(byName)
      .map((skill) => ({ skill, reason: '你保存的技能' })),
    ...official(DEFAULT_CLOUD_SKILLS).map((skill) => ({ skill, reason: '云任务常用官方技能' })),
  ]
  return offers
    .filter(({ skill: { slug } }, at) => offers.findIndex(({ skill }) => skill.slug === slug) === at)
    .map(({ skill, reason }) => ({ ...skill, reason, score: 0 }))
}

/** Splits a text into Latin words and pairs of Chinese characters. Finding Chinese words would need a dictionary. */
function tokensOf(text: string): string[] {
  const latin = (text.match(/[a-z][a-z0-9+#.-]{1,30}/g) ?? []).filter((word) => !LATIN_STOP_WORDS.has(word))
  const chinese = (text.match(/[\u4e00-\u9fff]+/g) ?? []).flatMap((run) => {
    const letters = Array.from(run)
    if (letters.length === 1) return CJK_STOP_CHARS.has(run) ? [] : [run]
    const pairs = letters
      .slice(1)
      .map((letter, at) => letters[at]! + letter)
      .filter((pair) => !CJK_STOP_WORDS.has(pair) && !Array.from(pair).some((letter) => CJK_STOP_CHARS.has(letter)))
    const isWord = letters.length >= 3 && letters.length <= 6 && !CJK_STOP_WORDS.has(run)
    return isWord && !CJK_STOP_CHARS.has(letters[0]!) ? [...pairs, run] : pairs
  })
  return [...new Set([...latin, ...chinese])].slice(0, MAX_TOKENS)
}

function tokenScore({ name, slug, whenToUse, description }: SkillPickerItem, token: string): number {
  const best = [name, slug, whenToUse, description].findIndex((text) => plain(text).includes(token))
  return best < 0 ? 0 : 6 - best
}

function phraseScore({ slug, name, whenToUse, description }: SkillPickerItem, wanted: string): number {
  const isNamed = SKILL_KEYWORD_ROUTES.some(([to, words]) => to === slug && words.some((word) => wanted.includes(word)))
  const route = isNamed ? 5 : 0
  if (wanted.length < 4) return route
  if (plain(name).includes(wanted)) return route + 8
  return plain(whenToUse).includes(wanted) || plain(description).includes(wanted) ? route + 5 : route
}

function reasonFor(skill: SkillPickerItem, words: readonly string[], sceneReason: string | undefined): string {
  const kind = isOwn(skill) ? '你的技能' : '官方技能'
  if (words.length) return `匹配「${words.slice(0, 2).join('」「')}」· ${kind}`
  return sceneReason ? `${sceneReason}，也贴合这个场景` : `和你的描述相关 · ${kind}`
}
