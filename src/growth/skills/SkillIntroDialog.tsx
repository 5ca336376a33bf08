import { ArrowRight, CirclePlay } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { CDN_BASE_URL } from '@/core/platform/cdnHost'
import { InlineVideoPlayer } from '@/media/video/InlineVideoPlayer'
import type { SkillRecord } from '@/services/SkillsApi'
import { Button } from '@/ui/form/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'

interface SkillIntroDialogProps {
  open: boolean
  skill: SkillRecord | undefined
  onClose: () => void
}

const mediaUrl = (address: string | undefined): string | undefined =>
  !address || /^https?:\/\//.test(address) ? address || undefined : CDN_BASE_URL + address

export function SkillIntroDialog({ open, skill, onClose }: SkillIntroDialogProps) {
  if (!skill) return null
  const { icon, name, tagline, description, unlocked, route, currentGrowth, remainingGrowth } = skill
  const use = () => {
    onClose()
    appRouter.push(route)
  }
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent className="max-h-[88dvh]">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <span aria-hidden>{icon}</span>
            {name}
            {unlocked && (
              <span className="rounded-full bg-success-soft px-2 py-0.5 text-2xs font-normal text-success">已解锁</span>
            )}
          </DialogTitle>
          <DialogDescription>{tagline}</DialogDescription>
        </DialogHeader>
        <SkillMedia skill={skill} />
        <p className="text-sm text-pretty">{description}</p>
        {!unlocked && (
          <p className="rounded-control bg-fill p-3 text-sm tabular-nums">
            当前成长值 {currentGrowth}，还需 {remainingGrowth}
            <span className="block text-xs text-muted-foreground">成长值自动解锁 · 完成系统任务即可积累成长值</span>
          </p>
        )}
        <DialogFooter>
          <Button variant="outline" onClick={onClose}>
            关闭
          </Button>
          {unlocked && (
            <Button onClick={use}>
              去使用
              <ArrowRight className="size-4" aria-hidden />
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

function SkillMedia({ skill: { icon, name, videoUrl, posterUrl } }: { skill: SkillRecord }) {
  const video = mediaUrl(videoUrl)
  const poster = mediaUrl(posterUrl)
  if (video)
    return (
      <InlineVideoPlayer
        src={video}
        poster={poster}
        label={`${name}介绍视频`}
        className="mx-auto aspect-9/16 max-h-[52dvh]"
      />
    )
  if (poster) return <img src={poster} alt="" className="aspect-16/10 w-full rounded-control object-cover" />
  return (
    <div className="grid aspect-16/10 place-content-center justify-items-center gap-3 rounded-control bg-fill">
      <span aria-hidden className="text-4xl">
        {icon}
      </span>
      <span className="flex items-center gap-1.5 text-xs text-muted-foreground">
        <CirclePlay className="size-4" aria-hidden />
        介绍视频即将上线
      </span>
    </div>
  )
}
