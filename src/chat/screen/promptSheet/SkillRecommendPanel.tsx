/*
 * Ranks the skill catalogue against the user's text and page, and lets the user tick several
 * skills and hand them over together. The catalogue hook supplies the items with their loading and
 * error states, and the ranking is redone at each render, so the component itself stores only the
 * keys of ticked skills. The list area shows one of four things, tested in this order:
 * placeholders, an error, the skills, or a notice that nothing fits. The web search below it
 * doesn't depend on that state and leaves through `onPick` as an ordinary idea.
 */
import { ChevronLeft, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { rankSkills, type RankedSkill, type SkillRecommendContext } from '@/chat/skills/rankSkills'
import { SkillRow } from '@/chat/skills/SkillRow'
import { useSkillCatalogue } from '@/chat/skills/useSkillCatalogue'
import { truncateText } from '@/core/text/plainText'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Skeleton } from '@/ui/page/Skeleton'
import type { InspirationItem } from './InspirationSheet'

interface SkillRecommendPanelProps {
  context: SkillRecommendContext
  onPick: (item: InspirationItem) => void
  onPickSkills: (skills: readonly RankedSkill[]) => void
  onBack: () => void
}

/**
 * The source is part of the key, so two skills with the same slug but different sources can be
 * ticked separately: an official `report` becomes `official:report`.
 */
const keyOf = ({ source, slug }: RankedSkill): string => `${source}:${slug}`

/** Skills that suit what the user is writing, and a way to look for others. */
export function SkillRecommendPanel({ context, onPick, onPickSkills, onBack }: SkillRecommendPanelProps) {
  const { items, loading, isRefreshing, error, reload } = useSkillCatalogue()
  const [tickedKeys, setTickedKeys] = useState<readonly string[]>([])
  const skills = rankSkills(items, context)
  // Derived from the current ranking, so a ticked skill that has dropped out of it is neither
  // counted nor handed over. The result has the order of the ranking, not of the ticking.
  const ticked = skills.filter((skill) => tickedKeys.includes(keyOf(skill)))
  // Works on the latest keys, not on those of the last render, so quick toggles add up. Ticking a,
  // then b, then a again leaves only b.
  const toggle = (key: string) =>
    setTickedKeys((keys) => (keys.includes(key) ? keys.filter((each) => each !== key) : [...keys, key]))
  // Used by the refresh button and by the retry button after an error. Clearing the ticks keeps an
  // old selection from reappearing in the new list.
  const loadAgain = () => {
    setTickedKeys([])
    reload()
  }
  return (
    <div className="px-2">
      <div className="-mx-2 flex justify-between">
        <Button variant="ghost" size="sm" onClick={onBack}>
          <ChevronLeft size={16} aria-hidden />
          返回灵感
        </Button>
        <Button variant="ghost" size="sm" disabled={isRefreshing} onClick={loadAgain}>
          <RefreshCw size={14} aria-hidden className={cn(isRefreshing && 'animate-spin')} />
          重新推荐
        </Button>
      </div>
      <p className="py-2 text-xs text-muted-foreground">{hintFor(context)}</p>
      {loading ? (
        <ul aria-label="正在推荐技能" aria-busy className="grid gap-2">
          {[0, 1, 2].map((row) => (
            <li key={row}>
              <Skeleton className="h-16 rounded-control" />
            </li>
          ))}
        </ul>
      ) : error ? (
        <div role="alert" className="grid justify-items-center gap-2 py-6 text-center text-sm">
          <p>技能库没加载出来</p>
          <p className="text-xs text-muted-foreground">{error}</p>
          <Button variant="secondary" size="sm" onClick={loadAgain}>
            重试
          </Button>
        </div>
      ) : skills.length ? (
        <>
          <ul aria-label="推荐的技能">
            {skills.map((skill) => (
              <li key={keyOf(skill)}>
                <SkillRow
                  item={skill}
                  isChosen={tickedKeys.includes(keyOf(skill))}
                  onToggle={() => toggle(keyOf(skill))}
                  officialLabel="官方"
                  reason={skill.reason}
                  emoji={skill.source === 'official' ? '🧩' : '⭐'}
                />
              </li>
            ))}
          </ul>
          <Button className="mt-2 w-full" disabled={!ticked.length} onClick={() => onPickSkills(ticked)}>
            加入本轮技能{ticked.length > 0 && `（${ticked.length}）`}
          </Button>
        </>
      ) : (
        <div className="py-6 text-center text-sm">
          <p>没有很贴合的技能</p>
          <p className="text-xs text-muted-foreground">试试换个说法，或者让岚汐上网找正规 skill。</p>
        </div>
      )}
      <section className="mt-4 border-t border-border py-4 text-sm">
        <h3 className="font-semibold">技能库里没有合适的？</h3>
        <p className="mt-1 mb-3 text-xs text-muted-foreground">
          让岚汐去 GitHub、Anthropic 官方文档找正规 skill，说清来源和许可证；选中后会帮你存成「我的技能」。
        </p>
        <Button variant="secondary" size="sm" onClick={() => onPick(webSearchItem(context.query))}>
          上网找正规技能
        </Button>
      </section>
    </div>
  )
}

/**
 * Limits only the words quoted in the hint. The ranking and the web search prompt receive the full
 * query.
 */
const MAX_SHOWN_QUERY = 24

/**
 * Line breaks and runs of spaces are folded first, so the hint stays on one line: "a", a line
 * break and "b" are quoted as "a b".
 */
function hintFor({ query, scene }: SkillRecommendContext): string {
  const words = truncateText(query.trim().replace(/\s+/g, ' '), MAX_SHOWN_QUERY)
  const hint = words
    ? `按你正在输入的「${words}」匹配，可多选；选中后加到输入框上方，不会改动你写的文字。`
    : '从官方和我的技能里挑，可多选；选中后加到输入框上方，按你平时的方式说需求就行。'
  return scene === 'projects' ? `${hint} 工作区可使用已安装的技能。` : hint
}

const WEB_SEARCH_PROMPT =
  '我的技能库里没有合适的，帮我上网找 1-3 个正规的 Claude Skill（优先 GitHub 上的开源仓库或 Anthropic 官方文档），说明每个技能能做什么、适合我哪些场景，并给出来源链接和许可证；我选中后帮我存成「我的技能」。'

/**
 * For a blank query `&&` yields the empty trimmed string, not `false`, so nothing is added to the
 * prompt.
 */
const webSearchItem = (query: string): InspirationItem => ({
  id: 'skill-recommend:web',
  emoji: '🌐',
  title: '上网找正规技能',
  subtitle: '去 GitHub / 官方文档找，找到后可存成我的技能',
  prompt: WEB_SEARCH_PROMPT + (query.trim() && `\n我想做的是：${query.trim()}`),
})
