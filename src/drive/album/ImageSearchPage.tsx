import { ImagePlus, X } from 'lucide-react'
import { useEffect, useRef, useState, type FormEvent } from 'react'
import { useAuth } from '@/auth/useAuth'
import { FeaturePageLayout } from '@/chat/featurePage/FeaturePageLayout'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { Button } from '@/ui/form/Button'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { SearchField } from '@/ui/page/SearchField'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { Spinner } from '@/ui/page/Spinner'
import { ImageSearchResults } from './ImageSearchResults'
import { useImageSearch } from './useImageSearch'

const FRAME = { title: '图片搜索', showSearchButton: false, showChatHistory: false, showChatInput: false }

/** Searches the user's photos by a description or by a similar picture. */
export function ImageSearchPage() {
  const { isLoading, isAuthenticated } = useAuth()
  const isOnline = useOnlineStatus()
  useEffect(() => {
    if (!isLoading && !isAuthenticated) appRouter.push('/login')
  }, [isLoading, isAuthenticated])
  return (
    <FeaturePageLayout {...FRAME} isLoading={isLoading}>
      {isAuthenticated && (
        <>
          {!isOnline && (
            <NeedsNetworkNotice
              className="m-auto"
              feature="图片搜索"
              description="以图搜图需要联网调用图片识别服务；已收藏的内容仍可离线查看。"
            />
          )}
          {/* Hidden instead of unmounted while offline, so the query and its results are kept. */}
          <div hidden={!isOnline}>
            <ImageSearch />
          </div>
        </>
      )}
    </FeaturePageLayout>
  )
}

const MODES = [
  { value: 'text', label: '文字搜索' },
  { value: 'image', label: '以图搜图' },
] as const

function ImageSearch() {
  const { results, loading, error, searchByText, searchByImage, clearResults } = useImageSearch()
  const [mode, setMode] = useState<(typeof MODES)[number]['value']>('text')
  const [query, setQuery] = useState('')
  const [sample, setSample] = useState('')
  /** Repeats the last search. Undefined until the user has searched. */
  const [search, setSearch] = useState<() => Promise<unknown>>()
  const start = (next: () => Promise<unknown>) => {
    setSearch(() => next)
    void next()
  }

  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (query.trim() && !loading) start(() => searchByText(query))
  }
  const chooseSample = (url: string) => {
    setSample(url)
    start(() => searchByImage(url))
  }
  const clear = () => {
    setQuery('')
    setSample('')
    setSearch(undefined)
    clearResults()
  }
  return (
    <div className="grid gap-stack py-4">
      <SegmentedControl ariaLabel="搜索方式" options={MODES} value={mode} onChange={setMode} />
      {mode === 'text' ? (
        <form onSubmit={submit} className="flex gap-2">
          <SearchField
            aria-label="描述你想找的照片"
            placeholder="描述你想找的照片..."
            value={query}
            onChange={setQuery}
            className="grow"
          />
          <Button type="submit" busy={loading}>
            搜索
          </Button>
        </form>
      ) : (
        <SampleChooser sample={sample} onChoose={chooseSample} />
      )}
      {(results.length > 0 || sample || search) && (
        <Button variant="ghost" size="sm" className="justify-self-start" onClick={clear}>
          <X size={16} aria-hidden />
          清除搜索
        </Button>
      )}
      {loading ? (
        <Spinner className="m-auto my-10 text-muted-foreground" />
      ) : (
        <>
          {error && results.length > 0 && (
            <p role="alert" className="text-xs text-destructive">
              搜索没有成功，下面是之前的结果
            </p>
          )}
          {results.length > 0 && <ImageSearchResults results={results} onDeleted={() => void search?.()} />}
          {!results.length && error && (
            <LoadFailed message="搜索没有成功，可能是网络不太稳" onRetry={() => void search?.()} />
          )}
          {!results.length && !error && search && (
            <p role="status" className="py-10 text-center text-muted-foreground">
              未找到相关照片
            </p>
          )}
        </>
      )}
    </div>
  )
}

function SampleChooser({ sample, onChoose }: { sample: string; onChoose: (url: string) => void }) {
  const chooser = useRef<HTMLInputElement>(null)
  const read = (file: File | undefined) => {
    if (!file) return
    const reader = new FileReader()
    reader.onload = () => onChoose(reader.result as string)
    reader.onerror = () => appLogger.warn('[ImageSearch] Image search failed', { error: failureText(reader.error) })
    reader.readAsDataURL(file)
  }
  return (
    <>
      <button
        type="button"
        onClick={() => chooser.current?.click()}
        className="grid min-h-48 place-items-center rounded-card border border-dashed border-input p-3 text-sm text-muted-foreground hover:bg-fill"
      >
        {sample ? (
          <img src={sample} alt="所选图片" className="max-h-72 max-w-full rounded-inner object-contain" />
        ) : (
          <span className="grid justify-items-center gap-2">
            <ImagePlus size={32} strokeWidth={1.25} aria-hidden />
            点击选择图片
          </span>
        )}
      </button>
      <input
        ref={chooser}
        type="file"
        accept="image/*"
        hidden
        aria-label="选择图片"
        onChange={({ target }) => {
          read(target.files?.[0])
          // Without this, choosing the same file again would not fire a change event.
          target.value = ''
        }}
      />
    </>
  )
}
