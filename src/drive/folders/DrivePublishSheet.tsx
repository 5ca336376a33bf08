import { BookHeart, Clapperboard, Music2, type LucideIcon } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import {
  SOCIAL_PUBLISH_MODES,
  SOCIAL_PUBLISH_PLATFORM_LABELS,
  type SocialPlatform,
} from '@/chat/cards/genui/publish/socialPlatforms'
import { queueDrivePublishHandoff } from '@/chat/featurePage/queueDrivePublishHandoff'
import { appRouter } from '@/core/navigation/appRouter'
import type { DriveFolder, DriveFolderListing } from '@/services/driveApi'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

const ICONS: Record<SocialPlatform, LucideIcon> = { xiaohongshu: BookHeart, douyin: Music2, channels: Clapperboard }
const MODES = { direct: '直接带入', editor: '进编辑页', manual: '先存相册' }

/**
 * Asks the assistant to write a social media post from a folder. Nothing is posted before the user confirms the post in
 * the chat.
 */
export function useDrivePublish(breadcrumb: DriveFolderListing['breadcrumb']): {
  openPublish: (folder: DriveFolder) => void
  publishSheet: ReactNode
} {
  const [wish, setWish] = useState<{ folder: DriveFolder; breadcrumb: DriveFolderListing['breadcrumb'] }>()
  const close = () => setWish(undefined)
  const publish = (platform: SocialPlatform) => {
    close()
    if (wish && queueDrivePublishHandoff({ ...wish, platform })) appRouter.push('/')
    else toast.error('没有可发布的内容')
  }
  const name = wish?.folder.name.trim()
  return {
    openPublish: (folder) => setWish({ folder, breadcrumb }),
    publishSheet: (
      <BottomSheet
        open={wish !== undefined}
        onClose={close}
        title="发布"
        subtitle={name ? `把「${name}」的素材整理成发布稿` : '选择要发布到的平台'}
        hasCloseButton={false}
        headerActions={
          <Button variant="ghost" size="sm" className="font-normal" onClick={close}>
            取消
          </Button>
        }
        ariaLabel={name ? `把「${name}」发布到社交平台` : '选择发布平台'}
      >
        <div role="group" aria-label="发布平台" className="grid grid-cols-3 gap-2 pt-2">
          {(Object.keys(ICONS) as SocialPlatform[]).map((platform) => {
            const Icon = ICONS[platform]
            const label = SOCIAL_PUBLISH_PLATFORM_LABELS[platform]
            return (
              <button
                key={platform}
                type="button"
                aria-label={`发布到${label}`}
                onClick={() => publish(platform)}
                className="ui-control grid justify-items-center gap-1 rounded-control bg-fill px-2 py-4 text-sm hover:bg-fill-hover"
              >
                <Icon size={22} aria-hidden className="mb-1 text-muted-foreground" />
                {label}
                <span className="text-xs text-muted-foreground">{MODES[SOCIAL_PUBLISH_MODES[platform]]}</span>
              </button>
            )
          })}
        </div>
        <p className="pt-3 text-xs text-muted-foreground">
          选好平台后，岚汐会把素材和文案整理成发布稿，你在确认卡上点了才会交给对应 App 或存进相册，不会自动发出去。
        </p>
      </BottomSheet>
    ),
  }
}
