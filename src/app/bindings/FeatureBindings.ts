import type { ComponentType } from 'react'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import type { ChatCardType } from '@/chat/engine/cards/types'
import type { DeviceTool } from '@/chat/engine/tools/deviceTools'
import type { AppRoute } from '@/core/pages/appRouteTable'
import type { SendOutboxItem } from '@/localdata/outbox/offlineWriteEntities'
import type { PaneKind } from '@/shell/pane/detailPaneKinds'
import type { DetailPaneKind, PaneRecordName } from '@/shell/pane/paneEntry'
import type { UnsentCounter } from '@/sync/featureCleaners'

interface PaneRecordProps {
  id: string
  /** The place beside the pane's close button for the record's own buttons. */
  headerActionsHost?: HTMLElement | null
}

/**
 * All that one feature gives to the app and its lower floors. Everything is loaded when it is first needed:
 * components by `page` and `part`, functions by `import()`.
 */
export interface FeatureBindings {
  /** By address, as in `core/pages/appRouteTable.ts`; a main tab's page too. */
  pages?: Readonly<Partial<Record<AppRoute, ComponentType>>>
  /** Cards in the chat. */
  cards?: Readonly<Partial<Record<ChatCardType, ComponentType<ChatCardProps>>>>
  /** What the detail pane draws for a record. */
  paneRecords?: Readonly<Partial<Record<PaneRecordName, ComponentType<PaneRecordProps>>>>
  /** What the detail pane draws for things that are no records. */
  paneKinds?: { readonly [Kind in DetailPaneKind]?: PaneKind<Kind> }
  /** How writes made offline are sent, by the kind they were queued under. */
  outboxSenders?: Readonly<Record<string, () => Promise<SendOutboxItem>>>
  /** What the assistant's tools do on this device. */
  deviceTools?: Readonly<Record<string, () => Promise<DeviceTool>>>
  /** What goes when a user's data leaves the device, under its name in the log. */
  cleaners?: Readonly<Record<string, (userId: string) => unknown>>
  /** What waits outside of the common queues, to be counted before a sign-out deletes it. Named as the cleaners are. */
  unsent?: Readonly<Record<string, UnsentCounter>>
  /** Sends as much of it as can be sent now; ends when that is done. */
  sendUnsent?: readonly (() => Promise<unknown>)[]
  /** Stand over every page of a signed-in user. */
  hosts?: readonly ComponentType[]
  /** Any other gift to a lower floor; called once, before anything is drawn. */
  bind?: () => void
}
