import { useState } from 'react'
import { clearChatDraft, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { readJsonDraft } from '@/chat/engine/drafts/readJsonDraft'
import { messageOf } from '@/core/text/messageOf'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceComponentCatalog, WorkspaceSpec, WorkspaceVersion } from '@/services/workspaceRecords'
import {
  addCatalogBlock,
  addUiBlock,
  composeSummary,
  createEmptyWorkspaceSpec,
  createPage,
  hasContent,
  moveBlock,
  removeBlock,
} from '../spec/composeSpec'

interface ComposerOptions {
  live: WorkspaceVersion | null
  segment: string
  setSegment: (pageId: string) => void
  /** Saves the draft as a new version and publishes it. Resolves to the version's id, or undefined if that failed. */
  publish: (spec: WorkspaceSpec, summary: string, expected: string | null) => Promise<string | undefined>
  setActionError: (error: string) => void
}

/** The draft is also stored as a chat draft, so that the user can continue it after a reload. */
const STORED = 'workspace-composer'

/** Returns the stored draft, unless another version has become live since it was begun. */
function readStored(liveId: string | null): WorkspaceSpec | undefined {
  const stored = readJsonDraft<{ spec?: WorkspaceSpec; base?: string | null }>(STORED)
  return stored?.base === liveId ? stored.spec : undefined
}

/** The state of a workspace that the user builds by hand. Nothing is published before it is saved. */
export function useWorkspaceComposer({ live, segment, setSegment, publish, setActionError }: ComposerOptions) {
  const [copy, setCopy] = useState<WorkspaceSpec>()
  /**
   * The id of the only version that the draft may replace: the one that was live when the draft was started. Undefined
   * after the user has reloaded the workspace. The draft may then replace the version that was loaded.
   */
  const [begunOn, setBegunOn] = useState<string | null>()
  const [open, setOpen] = useState(false)
  const [catalog, setCatalog] = useState<WorkspaceComponentCatalog>()
  const [catalogLoading, setCatalogLoading] = useState(false)
  const [catalogError, setCatalogError] = useState('')
  const liveId = live?.id ?? null
  const base = begunOn === undefined ? liveId : begunOn
  const page = copy?.pages.find(({ id }) => id === segment) ?? copy?.pages[0]

  const loadCatalog = async () => {
    if (catalogLoading) return
    setCatalogLoading(true)
    setCatalogError('')
    try {
      setCatalog(await workspaceApi.components())
    } catch (failure) {
      setCatalogError(messageOf(failure, '组件库读取失败'))
    }
    setCatalogLoading(false)
  }
  const close = () => {
    setCopy(undefined)
    clearChatDraft(STORED)
    setOpen(false)
    // An error about the draft must not stay above the live pages.
    setActionError('')
  }
  /** Replaces the draft with the result of `next`. If `next` throws, the draft stays as it was. */
  const change = (next: (spec: WorkspaceSpec, pageId: string) => WorkspaceSpec) => {
    if (!copy || !page) return
    setActionError('')
    try {
      const spec = next(copy, page.id)
      setCopy(spec)
      saveChatDraft(STORED, JSON.stringify({ spec, base }))
    } catch (failure) {
      setActionError(messageOf(failure, '拼装失败，请重试'))
    }
  }

  return {
    copy,
    page,
    open,
    setOpen,
    catalog,
    catalogLoading,
    catalogError,
    retryCatalog: () => void loadCatalog(),
    /** Continues the stored draft, or starts one from the live workspace or from an empty one. */
    openBuilder: (from: 'live' | 'empty') => {
      setActionError('')
      const begun = from === 'live' && live ? structuredClone(live.spec) : createEmptyWorkspaceSpec()
      setCopy(readStored(liveId) ?? begun)
      setBegunOn(liveId)
      setOpen(true)
      if (!catalog) void loadCatalog()
    },
    close,
    /** Allows the draft to replace whichever version is live now. */
    acceptLive: () => setBegunOn(undefined),
    add: (functionId: string) => {
      const functions = catalog?.functions ?? []
      const part = functions.find(({ id }) => id === functionId)
      if (part) change((spec, pageId) => addCatalogBlock(spec, pageId, { part, catalog: functions }))
    },
    addUi: (componentId: string, variantId?: string) => {
      const component = catalog?.ui.find(({ id }) => id === componentId)
      if (component && !component.business) change((spec, pageId) => addUiBlock(spec, pageId, { component, variantId }))
    },
    remove: (blockId: string) => change((spec, pageId) => removeBlock(spec, pageId, { blockId, live: live?.spec })),
    move: (blockId: string, step: -1 | 1) => change((spec, pageId) => moveBlock(spec, pageId, { blockId, step })),
    createPage: (name: string) =>
      change((spec) => {
        const made = createPage(spec, name)
        setSegment(made.pageId)
        return made.spec
      }),
    save: async () => {
      if (!copy) return
      if (!hasContent(copy)) return setActionError('先添加至少一个组件再保存')
      const published = await publish(copy, composeSummary(copy), base)
      if (!published) return
      clearChatDraft(STORED)
      // An error about the draft, for example a rejected block, must not stay above the live pages.
      setActionError('')
      // Changes made during the save remain a draft, now based on the version that has just been published.
      setCopy((now) => (now === copy ? undefined : now))
      setBegunOn(published)
    },
  }
}

export type WorkspaceComposer = ReturnType<typeof useWorkspaceComposer>
