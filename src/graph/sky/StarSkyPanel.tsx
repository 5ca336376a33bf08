/*
 * Shows the state of the sky as text, in one of three forms: the details of a selected star, the
 * stars of the focused domain, or the list of domains. A selected star takes precedence over a
 * focused domain, both in the heading and in the body. The panel doesn't change this state itself:
 * a press goes up through `onFocus` or `onSelect`, and the new props decide what is shown next.
 * The star details and the domain view share one list component, whose row count is the only state
 * kept here.
 */
import { AudioLines, ChevronRight, CodeXml, HeartPulse, Orbit, Sparkles, Users, type LucideIcon } from 'lucide-react'
import { useId, useState } from 'react'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { Surface } from '@/ui/overlays/Surface'
import { starDomainColor } from '../stars/starColors'
import { NAMELESS_STAR } from '../stars/starLabels'
import { STAR_DOMAINS, type Selection, type Sky, type SkyStar } from './starSky'

/**
 * The keys must match the names in STAR_DOMAINS. DomainList asserts that each name has an icon, so
 * a domain without an entry here would make React fail when it renders the undefined component.
 */
const ICONS: Readonly<Record<string, LucideIcon>> = {
  技术: CodeXml,
  生活: Orbit,
  关系: Users,
  健康: HeartPulse,
  兴趣: AudioLines,
  思维: Sparkles,
}

interface StarSkyPanelProps {
  sky: Sky
  focused: string | undefined
  selected: SkyStar | undefined
  /** The stars of the domain, or those related to the selected star. */
  listed: readonly SkyStar[]
  onFocus: (domain: string) => void
  /**
   * Takes the star's position along with its id, because a selected star from another domain is
   * drawn at exactly that position.
   */
  onSelect: (selection: Selection) => void
}

/** What the sky shows, as text and lists. */
export function StarSkyPanel({ sky, focused, selected, listed, onFocus, onSelect }: StarSkyPanelProps) {
  const headingId = useId()
  // The cases are checked in the same order as in the body below, so heading and content agree. A
  // selected star has no count, which leaves out the paragraph. An empty domain still shows "0
  // 颗岚汐", since that string isn't empty. The 6 in the last text is fixed and doesn't follow the
  // length of STAR_DOMAINS.
  const [heading, count] = selected
    ? ['岚汐详情', undefined]
    : focused
      ? [`${focused}星域的岚汐`, `${listed.length} 颗岚汐`]
      : ['星域列表', `${sky.stars.length} 颗岚汐 · 6 个星域`]
  return (
    <section aria-labelledby={headingId} className="star-sky-panel" style={useComposerDockPadding('7rem')}>
      <header className="flex justify-between gap-3 px-1 pb-2 text-xs text-muted-foreground">
        <h2 id={headingId}>{heading}</h2>
        {count && <p className="tabular-nums">{count}</p>}
      </header>
      {selected ? (
        <StarSkyDetail star={selected} related={listed} onSelect={onSelect} />
      ) : focused ? (
        <StarSkyList label="星域内的岚汐" stars={listed} onSelect={onSelect} />
      ) : (
        <DomainList sky={sky} onFocus={onFocus} />
      )}
    </section>
  )
}

const DomainList = ({ sky, onFocus }: Pick<StarSkyPanelProps, 'sky' | 'onFocus'>) => (
  <Surface as="ul" aria-label="六大星域" className="star-sky-domains overflow-hidden rounded-card text-sm">
    {STAR_DOMAINS.map(({ name }) => {
      const Icon = ICONS[name]!
      // Counts in the whole sky, not in the visible part. A count of 0 is falsy, so the row then
      // shows "等待点亮", but it can still be pressed.
      const count = sky.stars.filter((star) => star.domain === name).length
      return (
        <li key={name}>
          <button
            type="button"
            onClick={() => onFocus(name)}
            className="flex min-h-15 w-full items-center gap-2.5 px-3 py-2 text-left leading-5 -outline-offset-2 transition-colors hover:bg-fill"
          >
            <Icon size={20} strokeWidth={1.75} aria-hidden style={{ color: starDomainColor(name) }} />
            <span className="grow">
              {name}
              <small className="block text-xs text-muted-foreground tabular-nums">
                {count ? `${count} 颗岚汐` : '等待点亮'}
              </small>
            </span>
            <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
          </button>
        </li>
      )
    })}
  </Surface>
)

interface StarSkyDetailProps {
  star: SkyStar
  related: readonly SkyStar[]
  onSelect: (selection: Selection) => void
}

function StarSkyDetail({ star, related, onSelect }: StarSkyDetailProps) {
  // A star without a level or a mention count shows 0 for it. `connections` counts distinct
  // neighbours, so two relations with the same star add only 1.
  const { domain, name, level = 0, mentionCount = 0, connections, content } = star
  // Each label is also the React key of its figure, so the labels must differ. `as const` keeps
  // each entry a pair instead of an array of unknown length.
  const figures = [
    ['等级', String(level)],
    ['提及', `${mentionCount} 次`],
    ['关联', `${connections} 颗岚汐`],
  ] as const
  return (
    <>
      <div aria-live="polite" className="px-1 pb-5">
        <p className="flex items-center gap-1.5 text-xs text-muted-foreground">
          <span aria-hidden className="size-2 rounded-full" style={{ background: starDomainColor(domain) }} />
          {domain}星域
        </p>
        <h3 className="pt-0.5 pb-3 text-xl font-semibold wrap-anywhere">{name || NAMELESS_STAR}</h3>
        <dl className="grid grid-cols-3 tabular-nums">
          {figures.map(([label, value]) => (
            <div key={label} className="flex flex-col-reverse border-border not-first:border-l not-first:pl-4">
              <dt className="text-xs text-muted-foreground">{label}</dt>
              <dd className="font-semibold">{value}</dd>
            </div>
          ))}
        </dl>
        {content && <p className="pt-3 text-sm text-pretty wrap-anywhere whitespace-pre-line">{content}</p>}
      </div>
      <h3 className="px-1 pb-2 text-xs text-muted-foreground">关联岚汐</h3>
      {related.length ? (
        <StarSkyList label="关联岚汐列表" stars={related} onSelect={onSelect} />
      ) : (
        <p className="px-1 text-sm text-muted-foreground">暂时没有关联岚汐</p>
      )}
    </>
  )
}

interface StarSkyListProps {
  label: string
  stars: readonly SkyStar[]
  onSelect: (selection: Selection) => void
}

/**
 * Number of rows shown at first and added each time the end is reached. With 150 stars the limit
 * goes 60, 120, 180; `slice` then returns all 150, and `hasMore` becomes false.
 */
const STEP = 60

function StarSkyList({ label, stars, onSelect }: StarSkyListProps) {
  // Nothing here sets the count back when `stars` changes. That works because StarSkyView gives
  // the panel a key that changes with the domain and the star, so a new list starts at STEP again.
  const [count, setCount] = useState(STEP)
  // This return must stay below `useState`, since hooks have to run in the same order on each
  // render. Only an empty domain gets here: StarSkyDetail has its own text for a star without
  // relations.
  if (!stars.length) return <p className="px-1 text-sm text-muted-foreground">这片星域还没有岚汐</p>
  return (
    <>
      <Surface as="ul" aria-label={label} className="divide-y divide-border overflow-hidden rounded-card text-sm">
        {stars.slice(0, count).map(({ id, x, y, name, domain, connections }) => (
          <li key={id}>
            <button
              type="button"
              aria-label={`${name}，${domain}星域，关联 ${connections} 颗岚汐`}
              onClick={() => onSelect({ id, x, y })}
              className="flex min-h-row w-full items-center gap-3 py-2 pr-3 pl-4 text-left -outline-offset-2 transition-colors hover:bg-fill"
            >
              <span
                aria-hidden
                className="size-2 shrink-0 rounded-full"
                style={{ background: starDomainColor(domain) }}
              />
              <span className="min-w-0 grow truncate">{name || NAMELESS_STAR}</span>
              <small className="shrink-0 text-xs text-muted-foreground tabular-nums">
                {domain} · 关联 {connections}
              </small>
              <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
            </button>
          </li>
        ))}
      </Surface>
      <LoadMoreTrigger hasMore={count < stars.length} isLoading={false} onReached={() => setCount(count + STEP)} />
    </>
  )
}
