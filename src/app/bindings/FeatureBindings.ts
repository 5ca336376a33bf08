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
  /** The element next to the pane's close button for the record's own buttons. */
  headerActionsHost?: HTMLElement | null
}

/**
 * Everything that one feature provides for the app and its lower layers. To load the code only when it is needed, use
 * `page` and `part` for components, and `import()` for functions.
 */
export interface FeatureBindings {
  /** Pages by route, as in `core/pages/appRouteTable.ts`, including the pages of the main tabs. */
  pages?: Readonly<Partial<Record<AppRoute, ComponentType>>>
  /** Cards in the chat. */
  cards?: Readonly<Partial<Record<ChatCardType, ComponentType<ChatCardProps>>>>
  /** Records in the detail pane. */
  paneRecords?: Readonly<Partial<Record<PaneRecordName, ComponentType<PaneRecordProps>>>>
  /** Other content of the detail pane, such as files. */
  paneKinds?: { readonly [Kind in DetailPaneKind]?: PaneKind<Kind> }
  /** Functions that send offline writes when the server is back. The keys are the entity names of the writes. */
  outboxSenders?: Readonly<Record<string, () => Promise<SendOutboxItem>>>
  /** The assistant's tools that run on this device, by name. */
  deviceTools?: Readonly<Record<string, () => Promise<DeviceTool>>>
  /** Functions that delete a user's data from the device. The keys are their names in the log. */
  cleaners?: Readonly<Record<string, (userId: string) => unknown>>
  /**
   * Functions that count this feature's unsent changes, except those in the queues that all features share. A sign-out
   * would delete these changes, so the user is warned before. The keys are the functions' names in the log.
   */
  unsent?: Readonly<Record<string, UnsentCounter>>
  /** Functions that try to send the changes that `unsent` counts. Each promise settles when the attempt is over. */
  sendUnsent?: readonly (() => Promise<unknown>)[]
  /** Components that are rendered over every page of a signed-in user. */
  hosts?: readonly ComponentType[]
  /** Registers anything else with a lower layer. Called once, before the first render. */
  bind?: () => void
}
