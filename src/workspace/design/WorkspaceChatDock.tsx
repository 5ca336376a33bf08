import type { Dispatch, SetStateAction } from 'react'
import { PageComposer } from '@/chat/featurePage/PageComposer'
import { DESIGN_SCENES, type DesignMode } from './designIdeas'

interface WorkspaceChatDockProps {
  account: string
  /** Part of the draft's storage key: "home" on the workspace's page, and different for each version in the editor. */
  scope: string
  segment: string
  mode: DesignMode
  input: string
  setInput: Dispatch<SetStateAction<string>>
  onSend: () => unknown
  disabled: boolean
  /** Increase this number to focus the text field. */
  focusSignal: number
  hidden?: boolean
  /** Adds a record if the text is one (see `PageComposerStage`). */
  offerText?: (text: string) => Promise<boolean | undefined>
}

/** The text field in which the user describes how the workspace should change. */
export function WorkspaceChatDock(props: WorkspaceChatDockProps) {
  const { account, scope, segment, mode, input, setInput, onSend, disabled, focusSignal, hidden, offerText } = props
  return (
    <PageComposer
      pathname={scope === 'home' ? '/custom' : '/custom/edit'}
      segment={segment}
      scene={DESIGN_SCENES[mode]}
      showOnDesktop
      hidden={hidden}
      offerText={offerText}
      localText={{
        input,
        setInput,
        onSend,
        sendDisabled: disabled,
        draftKey: `workspace-redesign:${scope}:${account}`,
        focusSignal,
      }}
    />
  )
}
