import { useState, type ReactNode } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { useAuth } from '@/auth/useAuth'
import { ASSISTANT_BUBBLE_CLASS, BUBBLE_CLASS } from '@/chat/cards/content/MessageBubble'
import { ComposerDockProvider, useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { appendPromptText } from '@/chat/screen/promptSheet/chatHandoff'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { messageOf } from '@/core/text/messageOf'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceGeneration } from '@/services/workspaceRecords'
import { cn } from '@/ui/cn'
import { useBusy } from '@/ui/form/useBusy'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { isActiveGeneration, useCustomWorkspace } from '../data/useCustomWorkspace'
import { FailureRow } from '../FailureRow'
import { BABY_DEVELOPMENT_PAGE_ID, GROWTH_ANALYSIS_MODE } from '../spec/specKinds'
import type { DesignMode } from './designIdeas'
import { createDesignSender, throwIfStopped } from './designRequest'
import { generationsOfLine, nextBase } from './editorLine'
import { GenerationEntry } from './GenerationEntry'
import { WorkspaceChatDock } from './WorkspaceChatDock'

const TITLES: Record<DesignMode, string> = { growth: '生成成长分析', create: '创建工作台', edit: '和 AI 改工作台' }

const OPENINGS: Record<DesignMode, string> = {
  growth: '想看哪个指标、多久的记录？还可以选折线或测量点。',
  create: '你想搭一个什么样的工作台？说说用途和要记录的内容。',
  edit: '想怎么调整工作台？也可以告诉我新增哪些二级页面。',
}

/** The chat in which the user asks the assistant to build or change the workspace. */
export function CustomWorkspaceEditor() {
  const { user } = useAuth()
  if (!user) return <p className="p-gutter text-sm text-muted-foreground">正在加载…</p>
  return (
    <ComposerDockProvider key={user.id}>
      <Editor account={user.id} />
    </ComposerDockProvider>
  )
}

function Editor({ account }: { account: string }) {
  const query = new URLSearchParams(useSearch())
  const { canWork, online } = usePageActivity()
  const workspace = useCustomWorkspace(account, { withTemplates: false })
  const { data } = workspace
  const requestMode = query.get('mode') === GROWTH_ANALYSIS_MODE ? GROWTH_ANALYSIS_MODE : undefined
  const base = query.get('blank') === '1' ? undefined : (query.get('base') ?? data?.active?.id)
  const mode: DesignMode = requestMode ? 'growth' : base || !data ? 'edit' : 'create'
  const line = data ? generationsOfLine(data.generations, { base, mode: requestMode }) : []
  const isWaiting = !!data?.generations.some(isActiveGeneration)

  const [sender] = useState(createDesignSender)
  const [input, setInput] = useState('')
  const [focusSignal, setFocusSignal] = useState(0)
  const [error, setError] = useState('')
  const { isBusy, run } = useBusy()

  const act = (work: () => Promise<unknown>, otherwise: string) =>
    run(async () => {
      setError('')
      await work().catch((failure: unknown) => setError(messageOf(failure, otherwise)))
    })
  const send = async () => {
    const typed = input
    const prompt = typed.trim()
    if (!prompt || isWaiting || !canWork || !data) return
    await act(async () => {
      const generation = await sender.send({ prompt, baseVersionId: nextBase(data, line, base), mode: requestMode })
      throwIfStopped(generation, '生成未完成，请重新发送需求')
      workspace.acceptGeneration(generation)
      // Text typed while the request was being sent stays in the field.
      setInput((current) => (current === typed ? '' : current))
    }, '生成失败，可以重试')
  }
  const cancel = (generation: WorkspaceGeneration) =>
    void act(() => workspaceApi.cancel(generation.id), '取消失败，请重试')
  const revise = ({ prompt }: WorkspaceGeneration) => {
    sender.forget()
    setInput((written) => appendPromptText(written, prompt))
    setFocusSignal((signal) => signal + 1)
  }

  const title = TITLES[mode]
  const goBack = () => navigateBack(appRouter, { fallback: '/custom' })
  const leave = requestMode ? () => appRouter.replace(`/custom?seg=${BABY_DEVELOPMENT_PAGE_ID}`) : goBack
  const shownError = error || workspace.error
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobilePageHeader sticky title={title} onBack={leave} />
          <DesktopPageHeader sticky titleAlign="start" title={title} subtitle="工作台改造" onBack={leave} />
        </>
      }
    >
      {online ? (
        <Conversation>
          <p className="-mb-3 px-1 text-xs text-muted-foreground">岚汐</p>
          <p className={cn(BUBBLE_CLASS, ASSISTANT_BUBBLE_CLASS)}>
            {data || shownError ? OPENINGS[mode] : '正在读取对话…'}
          </p>
          {line.map((generation) => (
            <GenerationEntry
              key={generation.id}
              generation={generation}
              isLast={generation === line.at(-1)}
              disabled={isBusy || !canWork}
              onCancel={() => cancel(generation)}
              onRevise={() => revise(generation)}
            />
          ))}
          {shownError && (
            <FailureRow
              message={shownError}
              disabled={!canWork}
              onRetry={() => void act(() => workspace.refresh(), '工作台加载失败')}
            />
          )}
        </Conversation>
      ) : (
        <NeedsNetworkNotice feature="对话创建" />
      )}
      {data && (
        <WorkspaceChatDock
          account={account}
          scope={`editor:${base ?? 'new'}:${requestMode ?? 'layout'}`}
          segment=""
          mode={mode}
          input={input}
          setInput={setInput}
          onSend={send}
          disabled={isBusy || isWaiting || !canWork}
          focusSignal={focusSignal}
          hidden={!online}
        />
      )}
    </PageLayout>
  )
}

const Conversation = ({ children }: { children: ReactNode }) => (
  <PageContainer maxWidth="desktop" className="grid grid-cols-1 gap-5 pt-4" style={useComposerDockPadding('9rem')}>
    {children}
  </PageContainer>
)
