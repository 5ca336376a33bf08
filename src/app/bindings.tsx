/*
 * Connects the features to the registries of the lower layers. bindFeatures walks through
 * FEATURES, hands each table's entries to the matching registry, and then calls the feature's own
 * bind. Last, it registers one pane kind that looks up records across all features.
 */
import { Suspense } from 'react'
import { registerChatCard } from '@/chat/cards/ChatCard'
import { registerDeviceTool } from '@/chat/engine/tools/deviceTools'
import { registerOfflineWriteEntity } from '@/localdata/outbox/offlineWriteEntities'
import { registerDetailPaneKind, type PaneKind } from '@/shell/pane/detailPaneKinds'
import type { DetailPaneKind, PaneRecordName } from '@/shell/pane/paneEntry'
import { registerCleaner, registerUnsentCounter, unsentSenders } from '@/sync/featureCleaners'
import { FEATURES } from './bindings/features'

/**
 * Object.entries types its keys as plain strings, so the cast restores the key type. A missing
 * table gives an empty list, which lets features leave fields out.
 */
const entries = <Key extends string, Value>(table: Readonly<Partial<Record<Key, Value>>> | undefined) =>
  Object.entries(table ?? {}) as [Key, Value][]

const ON_ITS_WAY = (
  <p role="status" className="pt-24 text-center text-sm text-muted-foreground">
    正在加载…
  </p>
)

/**
 * Shows the loading state inside the pane. Otherwise the pane's title and close button would disappear while content or
 * buttons are loading.
 */
const withinPane = ({ view, actions }: PaneKind): PaneKind => ({
  // Content and buttons have separate boundaries, so buttons that are still loading don't hide
  // content that is ready.
  view: (props) => <Suspense fallback={ON_ITS_WAY}>{view(props)}</Suspense>,
  actions: actions && ((props) => <Suspense>{actions(props)}</Suspense>),
})

/**
 * Registers the features' components and functions with the lower layers, which can't import them. Called once, before
 * the first render.
 */
export function bindFeatures(): void {
  for (const feature of FEATURES) {
    for (const [type, Card] of entries(feature.cards)) registerChatCard(type, (props) => <Card {...props} />)
    for (const [kind, drawing] of entries(feature.paneKinds as Partial<Record<DetailPaneKind, PaneKind>>))
      registerDetailPaneKind(kind, withinPane(drawing))
    // The sender is registered at once, but its code is loaded when an item is sent. If loading
    // fails, that send rejects.
    for (const [entity, load] of entries(feature.outboxSenders))
      registerOfflineWriteEntity(entity, () => async (item) => (await load())(item))
    for (const [name, load] of entries(feature.deviceTools)) registerDeviceTool(name, load)
    for (const [label, clean] of entries(feature.cleaners)) registerCleaner(label, clean)
    for (const [label, count] of entries(feature.unsent)) registerUnsentCounter(label, count)
    // This appends to a shared list, so a second call of bindFeatures would add the same senders
    // again.
    unsentSenders.push(...(feature.sendUnsent ?? []))
    feature.bind?.()
  }
  registerDetailPaneKind('entity', {
    view: ({ entry, headerActionsHost }) => {
      const record = entry.entity as PaneRecordName
      // The first feature in FEATURES with a component for this record wins. Below, the key
      // remounts the component when the id changes, so no state carries over from one record to
      // the next.
      const Detail = FEATURES.find(({ paneRecords }) => paneRecords?.[record])?.paneRecords?.[record]
      if (!Detail) return undefined
      return (
        <Suspense fallback={ON_ITS_WAY}>
          <Detail key={entry.id} id={entry.id} headerActionsHost={headerActionsHost} />
        </Suspense>
      )
    },
  })
}
