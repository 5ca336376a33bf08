/*
 * Shows badges, status labels, the heat colors and the text sizes, without any state.
 */
import { Sample } from './Sample'

/**
 * Written out in full because Tailwind finds class names by scanning the source: a name put
 * together at runtime, such as `bg-heat-${level}`, would get no styles.
 */
const HEAT = ['bg-heat-0', 'bg-heat-1', 'bg-heat-2', 'bg-heat-3', 'bg-heat-4']

/**
 * Each text line starts with its font size in px at a root size of 16 px: 1.0625rem gives 17.
 */
export const TextSamples = () => (
  <>
    <Sample name="标记">
      <span className="grid h-4.5 min-w-4.5 place-items-center rounded-full bg-badge px-1.5 text-2xs font-semibold text-badge-foreground">
        3
      </span>
      <span className="size-2 rounded-full bg-badge" />
      <span className="rounded-[5px] bg-primary-soft px-1.5 text-2xs font-semibold text-primary">AI</span>
      <span className="rounded-full bg-success-soft px-2 text-xs leading-5.5 text-success">已接收</span>
      <span className="rounded-full bg-destructive-soft px-2 text-xs leading-5.5 text-destructive">未接收</span>
      <span className="flex gap-1">
        {HEAT.map((heat) => (
          <i key={heat} className={`size-4 rounded-sm ${heat}`} />
        ))}
      </span>
    </Sample>
    <Sample name="文字" className="block">
      <p className="text-2xl font-semibold tabular-nums">24　1,280.50</p>
      <p className="text-lg font-semibold">18　给日常留一点光</p>
      <p>16　慢一点，留意平时会错过的细节。</p>
      <p className="text-sm">14　列表、卡片与按钮</p>
      <p className="text-xs text-muted-foreground">12　时间与辅助说明</p>
      <p className="font-serif text-[1.0625rem] leading-reading">17　你写下的话，用宋体。</p>
    </Sample>
  </>
)
