/*
 * Lists the signed-in user's audio files with buttons to play and delete them, and loads further
 * pages on request. `useAudioFiles` supplies the records and the actions, and `AudioFiles` passes
 * each row its callbacks. Deleting takes two steps: a row's button stores the record as `chosen`,
 * which opens the one shared dialog, and confirming there removes the file. Whether a row is
 * playing isn't passed down: the row reads it from the shared player store, so playback started
 * elsewhere shows up here too.
 */
import { LoaderCircle, Music, Pause, Play, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { FeaturePageLayout } from '@/chat/featurePage/FeaturePageLayout'
import { appRouter } from '@/core/navigation/appRouter'
import { formatDurationClock } from '@/core/text/dateTexts'
import { formatFileSize } from '@/core/text/formatFileSize'
import type { AudioFileRecord } from '@/media/audio/audioFilesApi'
import { filePlayerAddress } from '@/media/audio/playerAddress'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { EmptyState } from '@/ui/page/EmptyState'
import { ListGroup } from '@/ui/page/ListGroup'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { shortDate } from '../files/fileTexts'
import { useAudioFiles } from './useAudioFiles'

/**
 * Shared by the signed-in and signed-out versions of the page, so both have the same title and the
 * same hidden chat elements.
 */
const FRAME = { title: '音频', showChatHistory: false, showChatInput: false, showSearchButton: false }

/** All audio files that the user has uploaded. */
export function AudioFilesPage() {
  const { isAuthenticated } = useAuth()
  // The list is a separate component so that `useAudioFiles` doesn't run at all until the user is
  // signed in. Signed-out users get the empty frame.
  return isAuthenticated ? <AudioFiles /> : <FeaturePageLayout {...FRAME} />
}

function AudioFiles() {
  // The actions `play`, `remove`, `loadMore` and `refresh` stay together in `audios`. `deletingId`
  // holds a single id, so one row at a time shows the deletion spinner.
  const { items, total, loading, loadingMore, hasFailed, hasMore, deletingId, ...audios } = useAudioFiles()
  // Serves both as the target of the deletion and as the open state of the dialog: `undefined`
  // means closed.
  const [chosen, setChosen] = useState<AudioFileRecord>()
  // `chosen` is the record from the render in which the user confirmed. It stays the same across
  // the await, which lets the code below compare it with the latest choice.
  const confirm = async () => {
    if (!chosen) return
    await audios.remove(chosen.id)
    // If the user has already chosen another file to delete, the dialog for that file stays open.
    setChosen((now) => (now === chosen ? undefined : now))
  }
  // The loading state covers the page while there are no rows yet. Rows also take precedence over
  // `hasFailed`, so a failed refresh doesn't hide files that are already listed.
  return (
    <FeaturePageLayout {...FRAME} isLoading={loading && !items.length}>
      {items.length > 0 ? (
        <div className="flex flex-col gap-4 py-4">
          <ListGroup heading={`共 ${total} 个音频`}>
            {items.map((audio) => (
              <AudioFileRow
                key={audio.id}
                audio={audio}
                isDeleting={deletingId === audio.id}
                onPlay={() => audios.play(audio)}
                onDelete={() => setChosen(audio)}
              />
            ))}
          </ListGroup>
          {hasMore && (
            <Button
              variant="secondary"
              busy={loadingMore}
              onClick={() => void audios.loadMore()}
              className="self-center"
            >
              加载更多
            </Button>
          )}
        </div>
      ) : hasFailed ? (
        <LoadFailed className="m-auto" onRetry={() => void audios.refresh()} />
      ) : (
        <EmptyState
          className="m-auto"
          icon={VelmorineDrive}
          title="暂无音频文件"
          hint="上传的音频（音乐等）会显示在这里"
        />
      )}
      <DeleteConfirmDialog
        open={chosen !== undefined}
        onOpenChange={() => setChosen(undefined)}
        onConfirm={() => void confirm()}
        isDeleting={deletingId !== undefined}
        title="删除音频"
        description={`确定删除「${chosen?.filename || '音频'}」吗？删除后不可恢复。`}
      />
    </FeaturePageLayout>
  )
}

interface AudioFileRowProps {
  audio: AudioFileRecord
  isDeleting: boolean
  onPlay: () => void
  onDelete: () => void
}

function AudioFileRow({ audio, isDeleting, onPlay, onDelete }: AudioFileRowProps) {
  // The default covers a missing duration, so that the comparison below works. A duration of 0 is
  // left out of the facts.
  const { id, title, filename, artist, duration = 0, size, createdAt } = audio
  // The selector returns a boolean, so a change in the store rerenders this row when its own
  // playing state flips, not on each tick of the playback time.
  const isPlaying = useAudioPlayerStore((store) => store.isPlaying && store.current?.id === id)
  // Entries that are empty or `false` are filtered out before joining, so a file without an artist
  // doesn't start with a separator.
  const facts = [artist, duration > 0 && formatDurationClock(duration), formatFileSize(size), shortDate(createdAt)]
  const PlayIcon = isPlaying ? Pause : Play
  return (
    <div className="group relative flex min-h-row items-center pr-2 before:absolute before:top-0 before:right-0 before:left-15.5 before:h-px before:bg-border first:before:hidden">
      <button
        type="button"
        onClick={() => appRouter.push(filePlayerAddress(id))}
        className="flex min-w-0 flex-1 items-center gap-3 py-2.5 pl-4 text-left transition-colors hover:bg-fill"
      >
        <span
          className={cn(
            'grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile)',
            isPlaying && 'animate-breathe text-primary',
          )}
        >
          <Music size={18} aria-hidden />
        </span>
        <span className="min-w-0 flex-1 md:text-sm">
          <span className="block truncate">{title || filename || '音频'}</span>
          <span className="mt-0.5 flex items-center gap-2 text-xs text-muted-foreground tabular-nums">
            <span className="truncate">{facts.filter(Boolean).join(' · ')}</span>
            {isPlaying && <PlayedBar />}
          </span>
        </span>
      </button>
      <Button variant="ghost" size="icon-sm" aria-label={isPlaying ? '暂停' : '播放'} onClick={onPlay}>
        <PlayIcon size={18} aria-hidden />
      </Button>
      <Button
        variant="ghost"
        size="icon-sm"
        aria-label="删除"
        disabled={isDeleting}
        onClick={onDelete}
        className="text-muted-foreground"
      >
        {isDeleting ? (
          <LoaderCircle size={18} className="animate-spin" aria-hidden />
        ) : (
          <Trash2 size={18} aria-hidden />
        )}
      </Button>
    </div>
  )
}

/**
 * A component of its own, because the playback time changes several times a second and would rerender the whole row.
 */
function PlayedBar() {
  // Rounded inside the selector so that the bar rerenders once per whole percent. In a track of
  // 200 seconds, the positions 50.1 and 50.4 both give 25, and nothing is drawn again between
  // them.
  const percent = useAudioPlayerStore(({ currentTime, duration }) =>
    duration > 0 ? Math.round((currentTime / duration) * 100) : undefined,
  )
  // Without a known duration there is no percentage, so the bar is left out rather than shown as
  // empty.
  if (percent === undefined) return null
  return <ProgressBar value={percent} ariaLabel="已播放" className="h-1 w-10 shrink-0" />
}
