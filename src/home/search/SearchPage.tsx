import { ArrowLeft, ArrowRight, SearchX, Sparkles } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { launchAssistantPrompt } from '@/chat/screen/promptSheet/assistantLaunch'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import type { SearchResult } from '@/services/SearchApi'
import { Button } from '@/ui/form/Button'
import { isTouchOrNarrow } from '@/ui/layout/finePointer'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { Surface } from '@/ui/overlays/Surface'
import { StateNotice } from '@/ui/page/EmptyState'
import { HeaderBar } from '@/ui/page/HeaderBar'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { SegmentTabs } from '@/ui/page/SegmentTabs'
import { Spinner } from '@/ui/page/Spinner'
import { useSwipePanels } from '@/ui/page/useSwipePanels'
import { DateSearchButton } from './DateSearchButton'
import { SearchBar } from './SearchBar'
import { SearchHistoryPanel } from './SearchHistoryPanel'
import { ALL, SEARCH_CATEGORIES } from './searchKinds'
import { SearchResultList } from './SearchResultList'
import { useDayCounts } from './useDayCounts'
import { useOpenSearchHit } from './useOpenSearchHit'
import { useSearchAll } from './useSearchAll'
import { useSearchHistory } from './useSearchHistory'
import { VoiceSearchBar } from './VoiceSearchBar'

const TYPING_MS = 300

/** Searches everything that the user has written, said, photographed or planned. */
export function SearchPage() {
  const address = useSearch()
  const given = new URLSearchParams(address)
  const [query, date] = [given.get('q') ?? '', given.get('date') ?? '']
  const [text, setText] = useState(query || date)
  const [category, setCategory] = useState(given.get('tab') ?? ALL)
  const [seenTab, setSeenTab] = useState(given.get('tab'))
  if (given.get('tab') !== seenTab) {
    setSeenTab(given.get('tab'))
    setCategory(given.get('tab') ?? ALL)
  }
  const found = useSearchAll()
  const { results, isSearching, hasSearched, hasFailed } = found
  const { history, saveToHistory, clearHistory, removeHistoryItem } = useSearchHistory()
  const heatmap = useDayCounts()
  const openHit = useOpenSearchHit()
  const input = useRef<HTMLInputElement>(null)
  const typing = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(typing.current), [])

  const onView = useRef({ query: '', date: '' })
  const search = (query: string, date = '') => {
    clearTimeout(typing.current)
    onView.current = { query, date }
    void found.search(query, date || undefined)
  }
  const run = (query: string, date?: string) => {
    setText(query || date || '')
    search(query, date)
  }
  const empty = () => {
    clearTimeout(typing.current)
    onView.current = { query: '', date: '' }
    found.clearResults()
  }
  const [asked, setAsked] = useState(query + date)
  if (asked !== query + date) {
    setAsked(query + date)
    setText(query || date)
  }
  const searchAddress = useEffectEvent(() => {
    if (query === onView.current.query && date === onView.current.date) return
    if (query || date) search(query, date)
    else empty()
  })
  useEffect(() => searchAddress(), [query, date])
  useEffect(() => input.current?.focus(), [])

  const clear = () => {
    setText('')
    empty()
    if (!query && !date) return
    given.delete('q')
    given.delete('date')
    appRouter.replace(given.size ? `/search?${given.toString()}` : '/search')
  }
  const type = (next: string) => {
    if (!next.trim()) {
      clear()
      setText(next)
      return
    }
    setText(next)
    clearTimeout(typing.current)
    typing.current = setTimeout(() => search(next), TYPING_MS)
  }
  const submit = () => {
    const wanted = text.trim()
    if (!wanted) return
    run(wanted)
    void saveToHistory(wanted)
    // Closes a phone's keyboard, which would cover the results.
    if (isTouchOrNarrow()) input.current?.blur()
  }

  const open = (hit: SearchResult) => {
    // Keeps the search in the URL, so that going back from the result opens it again.
    const { query, date } = onView.current
    const kept = Object.entries({ q: query, date, tab: category }).filter(([, value]) => value)
    appRouter.replace(`/search?${new URLSearchParams(kept).toString()}`)
    openHit(hit)
  }

  const [area, setArea] = useState<HTMLElement | null>(null)
  const at = Math.max(
    0,
    SEARCH_CATEGORIES.findIndex(({ key }) => key === category),
  )
  useSwipePanels({
    container: area,
    panel: at,
    panelCount: SEARCH_CATEGORIES.length,
    onChange: (next) => setCategory(SEARCH_CATEGORIES[next]!.key),
    enabled: hasSearched && !isSearching,
    follow: false,
  })

  const wanted = text.trim()
  const canAsk = wanted !== '' && !isSearching
  const askAssistant = () =>
    launchAssistantPrompt(`请帮我搜索关于"${wanted}"的日记、随记、聊天记录、照片、目标、附件和每日精选`)
  const isPhone = useLayoutMode().modeByWidth === 'phone'
  const shown = category === ALL ? results : results.filter((hit) => hit.type === category)
  const countOf = (key: string) => (key === ALL ? results.length : results.filter((hit) => hit.type === key).length)
  return (
    <PageLayout
      fullHeight
      header={
        <HeaderBar sticky hasOfflineStrip>
          <PageContainer maxWidth="desktop" className="flex h-header items-center gap-1.5 max-tablet:px-1.5">
            <HeaderIconButton ariaLabel="返回" onClick={() => navigateBack(appRouter)} className="tablet:-ml-2">
              <ArrowLeft />
            </HeaderIconButton>
            <h1 className="sr-only">搜索</h1>
            <SearchBar
              scopeLabel={SEARCH_CATEGORIES[at]!.label}
              value={text}
              inputRef={input}
              onChange={type}
              onSubmit={submit}
              onClear={clear}
            />
            <DateSearchButton heatmap={heatmap} onPick={(day) => run('', day)} />
            {!isPhone && canAsk && (
              <Button variant="secondary" size="sm" onClick={askAssistant}>
                <Sparkles size={16} aria-hidden />
                AI搜索
              </Button>
            )}
          </PageContainer>
        </HeaderBar>
      }
    >
      <PageContainer maxWidth="desktop" className="flex flex-1 flex-col">
        {isPhone && canAsk && <AiSearchBanner wanted={wanted} onClick={askAssistant} />}
        <SegmentTabs
          ariaLabel="分类"
          className="sticky top-0 z-10 -mx-gutter shrink-0 bg-background px-gutter"
          items={SEARCH_CATEGORIES.map(({ key, label }) => ({
            id: key,
            label,
            count: hasSearched && !isSearching && !hasFailed ? countOf(key) : undefined,
          }))}
          activeId={SEARCH_CATEGORIES[at]!.key}
          onChange={setCategory}
        />
        <p role="status" className="sr-only">
          {hasSearched &&
            !isSearching &&
            !hasFailed &&
            (shown.length ? `找到 ${shown.length} 条结果` : '没有找到相关内容')}
        </p>
        <div ref={setArea} className="grid flex-1 grid-cols-1 content-start gap-6 pt-3 pb-6">
          {!hasSearched ? (
            <SearchHistoryPanel
              history={history}
              onPick={(keyword) => run(keyword)}
              onRemove={removeHistoryItem}
              onClear={() => void clearHistory()}
            />
          ) : isSearching ? (
            <p role="status" className="flex justify-center gap-2 py-16 text-sm text-muted-foreground">
              <Spinner />
              搜索中...
            </p>
          ) : shown.length > 0 ? (
            <>
              {category === 'chat' && <p className="text-xs text-muted-foreground">点一条消息，回到它所在的对话</p>}
              <SearchResultList
                results={shown}
                keyword={text}
                pagination={found.pagination}
                onOpen={open}
                onLoadMore={(kind) => void found.loadMoreByType(kind)}
              />
            </>
          ) : hasFailed ? (
            <LoadFailed onRetry={found.retry} className="py-16" />
          ) : (
            <StateNotice
              mark={<SearchX size={48} strokeWidth={1} aria-hidden />}
              title="没有找到相关内容"
              text="换个关键词试试吧"
              className="py-16"
            />
          )}
        </div>
        {text === '' && (
          <VoiceSearchBar
            onText={(heard) => {
              run(heard)
              void saveToHistory(heard)
            }}
          />
        )}
      </PageContainer>
    </PageLayout>
  )
}

const AiSearchBanner = ({ wanted, onClick }: { wanted: string; onClick: () => void }) => (
  <Surface className="mt-1 shrink-0 rounded-card">
    <button
      type="button"
      onClick={onClick}
      className="flex min-h-14 w-full items-center gap-3 px-4 py-2 text-left text-sm"
    >
      <Sparkles size={20} className="shrink-0 text-primary" aria-hidden />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold">AI搜索：{wanted}</span>
        <span className="block text-xs text-muted-foreground">向AI提问，获取智能回答</span>
      </span>
      <ArrowRight size={16} className="shrink-0 text-muted-foreground" aria-hidden />
    </button>
  </Surface>
)
