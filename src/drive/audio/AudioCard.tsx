/*
 * Shows a chat card for a generated audio file, with a title, a line of facts and a sound player.
 * The fields come straight from the card data, and the presence of `url` decides whether the
 * player or a short notice appears. The player is keyed by `url`, so a new address mounts a fresh
 * one instead of reusing the state of the old one.
 */
import { LoaderCircle, Music } from 'lucide-react'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { formatFileSize } from '@/core/text/formatFileSize'
import { CardSound } from '@/media/audio/CardSound'

/** Audio that the assistant has generated. The card has its own player, independent of the app's audio player. */
export function AudioCard({ card, inChat }: ChatCardProps) {
  // The cast checks nothing at runtime, so each field may be missing. A size of 0 or none drops
  // out of the facts line along with its separator.
  const { filename, size, url } = card as { filename?: string; size?: number; url?: string | null }
  return (
    <MessageCardShell inChat={inChat}>
      <div className="flex items-center gap-3">
        <IconTile icon={Music} />
        <div className="min-w-0">
          <p className="font-semibold">AI 生成的音频</p>
          <p className="truncate text-xs text-muted-foreground">
            {[filename, size && size > 0 && formatFileSize(size)].filter(Boolean).join(' · ')}
          </p>
        </div>
      </div>
      {url ? (
        <CardSound
          key={url}
          url={url}
          playLabel="播放音频"
          pauseLabel="暂停音频"
          failed="[AudioCard] 播放音频失败"
          className="mt-2.5"
        />
      ) : (
        <p className="mt-2.5 flex items-center gap-2 rounded-inner bg-fill px-3 py-2.5 text-xs text-muted-foreground">
          <LoaderCircle size={14} className="animate-spin" aria-hidden />
          音频地址已失效，请重新生成
        </p>
      )}
    </MessageCardShell>
  )
}
