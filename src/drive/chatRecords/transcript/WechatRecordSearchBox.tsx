/*
 * Connects a search field to `useWechatRecordSearch` and shows the hook's answer below it. Text
 * goes to the hook through `search`, and the state comes back as `isSearching` and `answer`, which
 * decide between progress, error, no match and a list of hits. Choosing a hit only reports its
 * `seq` to the parent and changes nothing here, which is why the list stays open.
 */
import { formatMonthDayTime } from '@/core/text/dateTexts'
import { SearchField } from '@/ui/page/SearchField'
import { Spinner } from '@/ui/page/Spinner'
import { useWechatRecordSearch } from './useWechatRecordSearch'

interface WechatRecordSearchBoxProps {
  recordId: string
  /**
   * Receives the message's `seq`, not its `id`, which serves only as the React key.
   */
  onChoose: (seq: number) => void
  onCleared: () => void
}

/** Searches messages in a conversation. The results stay open while the user looks at one after the other. */
export function WechatRecordSearchBox({ recordId, onChoose, onCleared }: WechatRecordSearchBoxProps) {
  const { query, isSearching, answer, search } = useWechatRecordSearch(recordId)
  // Typing and the clear button both come through here, so the hook and the parent learn of an
  // emptied field together. Text that consists only of spaces isn't empty and doesn't call
  // `onCleared`.
  const change = (text: string) => {
    search(text)
    if (!text) onCleared()
  }
  // `isSearching` governs the whole panel and remains true while results are shown. A search still
  // in progress is recognised by the missing `answer`, so that check has to come first. The error
  // is compared with undefined, so even an empty error text isn't mistaken for a search without
  // hits. A hit without a snippet shows its full text, cut off at the end of the line.
  return (
    <div className="grid gap-2">
      <SearchField
        aria-label="搜索聊天记录内的消息"
        placeholder="搜索聊天记录内的消息"
        value={query}
        onChange={change}
        onClear={() => change('')}
      />
      {isSearching && (
        <div data-surface="content" className="rounded-card p-2 text-sm">
          {!answer ? (
            <p role="status" className="flex items-center gap-2 p-2 text-muted-foreground">
              <Spinner className="size-4" />
              搜索中…
            </p>
          ) : answer.error !== undefined ? (
            <p role="alert" className="p-2 text-warning">
              {answer.error}
            </p>
          ) : !answer.hits?.length ? (
            <p role="status" className="p-2 text-muted-foreground">
              没有匹配的消息
            </p>
          ) : (
            <>
              <p role="status" className="p-2 text-xs text-muted-foreground">
                共 {answer.hits.length} 条命中
              </p>
              <ul className="max-h-64 overflow-y-auto">
                {answer.hits.map(({ id, seq, sender, sentAt, snippet, text }) => (
                  <li key={id}>
                    <button
                      type="button"
                      onClick={() => onChoose(seq)}
                      className="grid min-h-touch w-full gap-0.5 rounded-inner px-2 py-1.5 text-left hover:bg-fill"
                    >
                      <span className="flex gap-2 text-xs text-muted-foreground tabular-nums">
                        <span className="truncate">{sender || '未知发送人'}</span>
                        {sentAt && <time className="shrink-0">{formatMonthDayTime(sentAt)}</time>}
                      </span>
                      <span className="truncate">{snippet || text}</span>
                    </button>
                  </li>
                ))}
              </ul>
            </>
          )}
        </div>
      )}
    </div>
  )
}
