/*
 * Shows a placeholder for a sky without stars: a glowing dot in a slowly turning dashed ring, a
 * short text and a button that navigates to `/`. The drawing is decoration, so it's hidden from
 * screen readers.
 */
import { appRouter } from '@/core/navigation/appRouter'
import { Button } from '@/ui/form/Button'
import { PageContainer } from '@/ui/page/PageContainer'
import { AMBIENT_COLOR, colorMixAlpha } from '../stars/starColors'

const GOLD = 'var(--graph-northstar)'

/**
 * The `\n` in the text shows as a line break only because of `whitespace-pre-line`; without that
 * class the browser would collapse it to a space.
 */
export const EmptyStarSky = () => (
  <PageContainer maxWidth="desktop" className="grid h-full place-items-center content-center gap-1.5 pb-28 text-center">
    <span className="relative mb-5 grid size-28 place-items-center" aria-hidden>
      <span
        className="absolute inset-0 animate-spin rounded-full border border-dashed [animation-duration:40s]"
        style={{ borderColor: AMBIENT_COLOR }}
      />
      <span
        className="size-9 rounded-full"
        style={{
          background: `radial-gradient(color-mix(in srgb, ${GOLD} 50%, white), ${GOLD} 75%)`,
          boxShadow: `0 0 2.5rem .5rem ${colorMixAlpha(GOLD, 30)}`,
        }}
      />
    </span>
    <h2 className="font-semibold">你的星空还是一片空白</h2>
    <p className="text-sm whitespace-pre-line text-muted-foreground">
      {'聊聊天，或写下今天的日记\n第一颗岚汐会在这里亮起'}
    </p>
    <Button className="mt-3" onClick={() => appRouter.push('/')}>
      去记录
    </Button>
  </PageContainer>
)
