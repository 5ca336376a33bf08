import type { Ref } from 'react'
import type { GraphNode } from '@/services/GraphApi'
import { Button } from '@/ui/form/Button'
import { VelmorineConstellation } from '@/ui/icons/brandIcons'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { PageContainer } from '@/ui/page/PageContainer'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { colorMixAlpha, starDomainColor } from '../stars/starColors'
import { StarFigures } from '../stars/StarFigures'
import { describeGrowth, starGrowthPercent } from '../stars/starGrowth'
import { NAMELESS_STAR, starDomainForNodeType } from '../stars/starLabels'
import { StarEvidencePanel } from './StarEvidencePanel'
import { StarGrowthTimeline } from './StarGrowthTimeline'
import { StarRelationList } from './StarRelationList'
import { pickRelatedPeers, type StarRelation } from './starRelations'

export const STAR_DETAIL_TABS = [
  { value: 'timeline', label: '成长轨迹' },
  { value: 'relations', label: '相关关系' },
] as const
export type StarDetailTab = (typeof STAR_DETAIL_TABS)[number]['value']

interface StarDetailBodyProps {
  star: GraphNode
  relations: readonly StarRelation[]
  tab: StarDetailTab
  onTabChange: (tab: StarDetailTab) => void
  onOpenPeer: (peer: Pick<GraphNode, 'id' | 'name'>) => void
  onOpenNetwork: () => void
  hasOfflineNotice?: boolean
  ref?: Ref<HTMLDivElement>
}

/** The details of a star: its growth, its relations, and the records it is based on. */
export function StarDetailBody(props: StarDetailBodyProps) {
  const { star, relations, tab, onTabChange, onOpenPeer, onOpenNetwork, hasOfflineNotice, ref } = props
  const domain = starDomainForNodeType(star.type)
  const color = starDomainColor(domain)
  const peers = pickRelatedPeers(relations)
  return (
    <PageContainer ref={ref} maxWidth="desktop" className="grid max-w-[42rem] shrink-0 gap-5 pb-10 *:min-w-0">
      {hasOfflineNotice && (
        <CachedContentNotice description="离线状态：显示的是上次缓存的岚汐信息，联网后自动更新" className="pt-2" />
      )}
      <section className="grid justify-items-center pt-5 text-center">
        <span
          aria-hidden
          className="m-4 size-14 rounded-full"
          style={{
            background: `radial-gradient(color-mix(in srgb, ${color} 50%, white), ${color} 72%)`,
            boxShadow: `0 0 0 .625rem ${colorMixAlpha(color, 12)}, 0 0 3.5rem .75rem ${colorMixAlpha(color, 28)}`,
          }}
        />
        <h2 className="pt-5 pb-1.5 text-2xl font-semibold wrap-anywhere">{star.name || NAMELESS_STAR}</h2>
        <p className="flex items-center gap-2 text-xs text-muted-foreground">
          <span
            className="inline-flex h-6.5 items-center rounded-full px-2.5"
            style={{
              background: colorMixAlpha(color, 14),
              color: `color-mix(in srgb, ${color} 80%, var(--foreground))`,
            }}
          >
            {domain}
          </span>
          {describeGrowth(star)}
        </p>
        {star.content && (
          <p className="max-w-88 pt-3 text-sm leading-6.5 text-balance wrap-anywhere break-keep whitespace-pre-line">
            {star.content}
          </p>
        )}
      </section>
      <StarFigures
        figures={[
          { label: '星际等级', value: `Lv.${star.level ?? 0}`, color },
          { label: '成长进度', value: `${starGrowthPercent(star.growth, star.maxGrowth)}%` },
          { label: '相关关系', value: String(relations.length) },
        ]}
      />
      <SegmentedControl ariaLabel="岚汐详情分段" options={STAR_DETAIL_TABS} value={tab} onChange={onTabChange} />
      {tab === 'timeline' ? (
        <StarGrowthTimeline star={star} relations={relations} color={color} />
      ) : (
        <StarRelationList relations={relations} onOpenPeer={onOpenPeer} />
      )}
      {peers.length > 0 && (
        <section aria-label="相关岚汐">
          <h3 className="px-1 pb-2 text-xs text-muted-foreground">相关岚汐</h3>
          <div className="-mx-gutter -my-1 flex scrollbar-none gap-2 overflow-x-auto px-gutter py-1">
            {peers.map((peer) => (
              <ChoiceChip key={peer.id} isChosen={false} aria-pressed={undefined} onClick={() => onOpenPeer(peer)}>
                {peer.name || NAMELESS_STAR}
              </ChoiceChip>
            ))}
          </div>
        </section>
      )}
      <Button variant="secondary" onClick={onOpenNetwork}>
        <VelmorineConstellation tone="mono" size={20} aria-hidden />
        探索关系网络
      </Button>
      {tab === 'timeline' && <StarEvidencePanel key={star.id} starId={star.id} />}
    </PageContainer>
  )
}
