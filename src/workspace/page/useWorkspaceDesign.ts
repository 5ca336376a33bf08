import { useState } from 'react'
import { appendPromptText } from '@/chat/screen/promptSheet/chatHandoff'
import { generateUuid } from '@/core/storage/generateUuid'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceGeneration, WorkspaceState } from '@/services/workspaceRecords'
import { checkDesignPrompt, createDesignSender, throwIfStopped } from '../design/designRequest'

interface DesignOptions {
  data: WorkspaceState | null
  /** Resolves to the id of the version that the request changes. A template is saved as a version first. */
  findBase: () => Promise<string | undefined>
  /** Whether the user already has a workspace or looks at a preview. */
  hasVersion: boolean
  accept: (generation: WorkspaceGeneration) => void
  act: (work: () => Promise<unknown>) => Promise<boolean>
}

const FIRST_REQUEST = '帮我搭一个读书工作台，可以记书名、阅读进度和喜欢的摘录。'

/** The state of the text field in which the user asks the assistant to change the workspace. */
export function useWorkspaceDesign({ data, findBase, hasVersion, accept, act }: DesignOptions) {
  const [sender] = useState(createDesignSender)
  const [input, setInput] = useState('')
  const [focusSignal, setFocusSignal] = useState(0)
  /**
   * Set if the next request should create a new workspace instead of changing the current one. If the user already has
   * one, the assistant starts from an empty version, whose id is `versionId`.
   */
  const [blank, setBlank] = useState<{ clientId: string; versionId?: string }>()
  const focus = () => setFocusSignal((signal) => signal + 1)

  const blankBase = async () => {
    if (!hasVersion || !blank) return undefined
    if (blank.versionId) return blank.versionId
    const { id } = await workspaceApi.fromTemplate('blank', blank.clientId)
    setBlank({ ...blank, versionId: id })
    return id
  }
  return {
    input,
    setInput,
    focusSignal,
    focus,
    isBlank: !!blank,
    endBlank: () => setBlank(undefined),
    startBlank: () => {
      setBlank({ clientId: generateUuid() })
      if (!input.trim()) setInput(FIRST_REQUEST)
      focus()
    },
    /** Appends `text` to what the user has typed. */
    write: (text: string) => {
      setInput((written) => appendPromptText(written, text))
      focus()
    },
    submit: async (pageId: string) => {
      const typed = input
      const prompt = typed.trim()
      if (!prompt || !data) return
      await act(async () => {
        checkDesignPrompt(prompt)
        const baseVersionId = await (blank ? blankBase() : findBase())
        const generation = await sender.send({ prompt, baseVersionId, pageId: blank || !pageId ? undefined : pageId })
        accept(generation)
        throwIfStopped(generation, '这轮改造已停止，请重新发送需求')
        setBlank(undefined)
        // Text typed while the request was being sent stays in the field.
        setInput((current) => (current === typed ? '' : current))
        const field = document.activeElement
        if (field instanceof HTMLTextAreaElement && field.value === typed) field.blur()
      })
    },
  }
}
