import { PageComposer } from '@/chat/featurePage/PageComposer'
import { DESIGN_SCENES, type DesignMode } from './designIdeas'

interface WorkspaceChatDockProps {
  account: string
  /** What is being changed: each has a draft of its own. */
  scope: string
  segment: string
  mode: DesignMode
  input: string
  setInput: (text: string) => void
  onSend: () => unknown
  disabled: boolean
  /** Grows whenever the field is to take the focus. */
  focusSignal: number
  hidden?: boolean
}

/** Where one says how the workspace should change. */
export function WorkspaceChatDock(props: WorkspaceChatDockProps) {
  const { account, scope, segment, mode, input, setInput, onSend, disabled, focusSignal, hidden } = props
  return (
    <PageComposer
      pathname={scope === 'home' ? '/custom' : '/custom/edit'}
      segment={segment}
      scene={DESIGN_SCENES[mode]}
      showOnDesktop
      hidden={hidden}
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
