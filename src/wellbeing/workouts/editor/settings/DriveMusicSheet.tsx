/*
 * Offers audio files from the user's drive as background music in a bottom sheet. The list loads
 * through a local-first query, and a tapped row is converted into the same music object that an
 * upload produces, so the parent can treat both alike.
 */
import { formatDurationClock } from '@/core/text/dateTexts'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { driveApi } from '@/services/driveApi'
import type { CourseMusicFile } from '@/services/WorkoutApi'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { EmptyState } from '@/ui/page/EmptyState'

interface DriveMusicSheetProps {
  open: boolean
  onClose: () => void
  onChoose: (music: CourseMusicFile) => void
}

/**
 * Wraps the callback so that a choice also closes the sheet; the list itself knows nothing about
 * the sheet.
 */
export const DriveMusicSheet = ({ open, onClose, onChoose }: DriveMusicSheetProps) => (
  <BottomSheet open={open} onClose={onClose} title="从网盘选择音乐" subtitle="选自「网盘 → 音频」里已上传的音频文件">
    <DriveMusicList
      onChoose={(music) => {
        onClose()
        onChoose(music)
      }}
    />
  </BottomSheet>
)

/**
 * The list makes a single request with this limit and has no way to load more.
 */
const MAX_SHOWN = 50

/**
 * The title is preferred to the filename, both in the row and in the chosen object, so the course
 * shows the name the user tapped. A missing duration becomes 0, shown as unknown.
 */
function DriveMusicList({ onChoose }: Pick<DriveMusicSheetProps, 'onChoose'>) {
  const query = useLocalFirstQuery({
    key: ['drive', 'course-music'],
    schema: 1,
    // Unwraps the response, so the query holds the plain array that the rows are built from.
    fetcher: async () => (await driveApi.listAudios(1, MAX_SHOWN)).audios,
  })
  return (
    <ListStates
      query={query}
      failed="音频列表加载失败"
      empty={<EmptyState icon={VelmorineDrive} title="网盘里还没有音频文件，先上传一段吧" />}
    >
      {(audios) => (
        <div className="-mx-2 grid grid-cols-1">
          {audios.map(({ id, url, title, filename, artist, duration = 0 }) => (
            <button
              key={id}
              type="button"
              onClick={() => onChoose({ id, url, filename: title || filename, duration })}
              className="ui-control min-h-row rounded-control px-2 py-2 text-left hover:bg-fill"
            >
              <span className="block truncate">{title || filename}</span>
              <span className="block truncate text-xs text-muted-foreground tabular-nums">
                {artist && `${artist} · `}
                {duration > 0 ? formatDurationClock(duration) : '未知时长'}
              </span>
            </button>
          ))}
        </div>
      )}
    </ListStates>
  )
}
