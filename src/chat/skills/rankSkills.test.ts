/*
 * Checks the order and the reasons that `rankSkills` gives, using the real list of official
 * skills, so a change to that list can also change these results.
 */
import { OFFICIAL_SKILLS } from '../../../server/resources/officialSkills'
import { rankSkills } from './rankSkills'
import type { SkillPickerItem } from './useSkillCatalogue'

const official = OFFICIAL_SKILLS.map((skill): SkillPickerItem => ({ ...skill, source: 'official' }))
const own = (slug: string, fields: Partial<SkillPickerItem> = {}): SkillPickerItem => ({
  slug,
  name: slug,
  source: 'user',
  enabled: true,
  ...fields,
})
/**
 * Puts the user's skills before the official ones and turns each result into "slug: reason".
 */
const ranked = (query: string, scene: string, mine: SkillPickerItem[] = []) =>
  rankSkills([...mine, ...official], { query, scene }).map(({ slug, reason }) => `${slug}: ${reason}`)

test('without a query: first skills for the page, then the user’s own, then the default ones', () => {
  const usual = ['data-report', 'docx-report', 'html-slide-deck'].map((slug) => `${slug}: 云任务常用官方技能`)
  const planner = 'long-task-planner: 你正在安排任务 · 官方技能'
  expect(ranked(' ', 'tasks')).toEqual([planner, ...usual])
  // The list stays at four entries: "mine" pushes out the last usual skill, and the disabled "off"
  // doesn't appear.
  expect(ranked('', 'tasks', [own('off', { enabled: false }), own('mine')])).toEqual([
    planner,
    'mine: 你保存的技能',
    ...usual.slice(0, 2),
  ])
})

test.each([
  ['帮我做一个周报excel', 'data-report: 匹配「周报」· 官方技能'],
  ['做个宣传片', 'remotion-video: 匹配「宣传」「传片」· 官方技能'],
  ['PPT的', 'html-slide-deck: 和你的描述相关 · 官方技能'],
])('%s finds the right skill', (query, best) => {
  expect(ranked(query, '')[0]).toBe(best)
})

test('the page alone is reason enough only for the user’s own skill, which also comes first at an equal score', () => {
  const mine = own('long-task-planner', { name: '我的规划' })
  // The official skill with the same slug is missing here, because "xyz" matches nothing in it.
  expect(ranked('xyz', 'tasks', [mine])).toEqual(['long-task-planner: 你正在安排任务，也贴合这个场景'])
  const twins = [
    { slug: 'a', name: '种花', source: 'official' as const, whenToUse: '浇水' },
    own('b', { name: '养草', description: '浇水' }),
  ]
  // Both match "浇水" in different fields and score 4. The official one is first in the input, but
  // second in the result.
  expect(rankSkills(twins, { query: '浇水', scene: '' }).map(({ slug, score }) => [slug, score])).toEqual([
    ['b', 4],
    ['a', 4],
  ])
})
