import { lazy, Suspense, useState, type ComponentType, type ReactNode } from 'react'
import { RegenerateButton } from '@/chat/cards/content/RegenerateButton'
import { useReadAloudTextSheetStore } from '@/chat/readAloud/readAloudTextSheetStore'
import { useReadAloudStore } from '@/chat/readAloud/useReadAloudStore'
import { registerMessageSlots, type MessageActionsProps } from '@/chat/screen/messages/messageSlots'
import { useAssistantLaunchStore } from '@/core/base/assistantLaunch'
import { appLogger } from '@/core/log/appLogger'

/** What the chat keeps around every page. None of it is loaded before somebody needs it, and none can fail the app. */
const later = <Props extends object>(load: () => Promise<ComponentType<Props>>, instead: (props: Props) => ReactNode) =>
  lazy(async () => ({
    default: await load().catch((failure: unknown): ComponentType<Props> => {
      appLogger.warn('[Chat] 组件加载失败', { error: String(failure) })
      return instead
    }),
  }))

const nothing = () => null

const ReadAloudBar = later(
  async () => (await import('@/chat/readAloud/FloatingReadAloudBar')).FloatingReadAloudBar,
  nothing,
)
const TextSheet = later(async () => (await import('@/chat/readAloud/ReadAloudTextSheet')).ReadAloudTextSheet, nothing)
const PromptSheet = later(
  async () => (await import('@/chat/screen/promptSheet/AssistantPromptSheetHost')).AssistantPromptSheetHost,
  nothing,
)

function OnceNeeded({ isNeeded, children }: { isNeeded: boolean; children: ReactNode }) {
  const [wasNeeded, setWasNeeded] = useState(isNeeded)
  if (isNeeded && !wasNeeded) setWasNeeded(true)
  return wasNeeded && <Suspense>{children}</Suspense>
}

export const FloatingReadAloudBar = () => (
  <OnceNeeded isNeeded={useReadAloudStore(({ status }) => status !== 'idle')}>
    <ReadAloudBar />
  </OnceNeeded>
)

export const ReadAloudTextSheet = () => (
  <OnceNeeded isNeeded={useReadAloudTextSheetStore(({ open }) => open)}>
    <TextSheet />
  </OnceNeeded>
)

export const AssistantPromptSheetHost = () => (
  <OnceNeeded isNeeded={useAssistantLaunchStore(({ pending }) => pending !== null)}>
    <PromptSheet />
  </OnceNeeded>
)

const regenerateOnly = ({ onRegenerate }: MessageActionsProps) => RegenerateButton(onRegenerate)

/** Asked for at once: it comes with the chat's own code, before there is a message to stand under. */
const actions = import('@/chat/screen/actions/MessageActionBar')
actions.catch(() => undefined)
const ActionBar = later(async () => (await actions).MessageActionBar, regenerateOnly)

registerMessageSlots({
  Actions: (props) =>
    props.item.message.role === 'user' ? null : (
      <Suspense>
        <ActionBar {...props} />
      </Suspense>
    ),
})
