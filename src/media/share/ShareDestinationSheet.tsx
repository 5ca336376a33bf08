import { ArrowLeft, ChevronRight, ExternalLink, Link2, UsersRound, type LucideIcon } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { cn } from '@/ui/cn'
import { Sheet, SheetContent, SheetDescription, SheetTitle } from '@/ui/overlays/Sheet'
import { SheetHandle } from '@/ui/overlays/SheetHandle'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PublicLinkPanel, type PublicLinkActions, type PublicShareLink } from './PublicLinkPanel'
import { ShareGroupPicker } from './ShareGroupPicker'

/** The sheet's z-index: above a page, or above a full-screen player or viewer. */
export const SHARE_SHEET_LAYERS = { page: 'z-picker', viewer: 'z-command' } as const

export interface ShareDestinationSheetProps extends Partial<PublicLinkActions> {
  open: boolean
  onOpenChange: (open: boolean) => void
  title?: string
  /** What is shared, such as a file's name. */
  description?: string
  /** Each destination is offered only if its callback is given. */
  onShareToGroup?: (groupId: string) => Promise<unknown>
  onShareExternal?: () => unknown
  externalHint?: string
  /** Called after something was shared to a group. */
  onShared?: () => void
  layerClassName?: string
}

type Step = 'destination' | 'group' | 'link'

/** Lets the user share something to a group, by a public link, or outside the app. */
export function ShareDestinationSheet({ open, onOpenChange, ...props }: ShareDestinationSheetProps) {
  const { onShareToGroup, onCreatePublicLink, onShareExternal, layerClassName = SHARE_SHEET_LAYERS.page } = props
  const hasOnlyExternal = Boolean(onShareExternal) && !onShareToGroup && !onCreatePublicLink
  const close = () => onOpenChange(false)

  const leaveTheApp = async () => {
    close()
    try {
      await onShareExternal?.()
    } catch (failure) {
      appLogger.warn('[Share] 外部分享失败', { error: failureText(failure) })
      toast.error(messageOf(failure, '分享失败，请稍后重试'))
    }
  }
  // If the only destination is outside the app, it is used at once, without showing the sheet.
  const leaveAtOnce = useEffectEvent(() => void leaveTheApp())
  useEffect(() => {
    if (open && hasOnlyExternal) leaveAtOnce()
  }, [open, hasOnlyExternal])

  return (
    <Sheet open={open && !hasOnlyExternal} onOpenChange={onOpenChange}>
      <SheetContent
        side="bottom"
        aria-describedby={undefined}
        className={cn('max-h-[85dvh] gap-0 pb-[max(var(--safe-area-bottom),1rem)]', layerClassName)}
        overlayClassName={layerClassName}
      >
        <SheetHandle />
        <Steps {...props} onClose={close} onLeave={() => void leaveTheApp()} />
      </SheetContent>
    </Sheet>
  )
}

interface StepsProps extends Omit<ShareDestinationSheetProps, 'open' | 'onOpenChange'> {
  onClose: () => void
  onLeave: () => void
}

/** Mounted only while the sheet is open, so it starts at the first step each time. */
function Steps({ title = '分享', description, onClose, onLeave, ...props }: StepsProps) {
  const { onShareToGroup, onCreatePublicLink, onRevokePublicLink, onShareExternal } = props
  const [only] = [
    onShareToGroup && !onCreatePublicLink && !onShareExternal && ('group' as const),
    onCreatePublicLink && !onShareToGroup && !onShareExternal && ('link' as const),
  ].filter(Boolean) as Step[]
  const [step, setStep] = useState<Step>(only ?? 'destination')
  const [createdLinks] = useState<PublicShareLink[]>([])
  return (
    <>
      <header className="flex shrink-0 items-center gap-2 pt-2 pr-14 pb-3 pl-5 in-data-[sheet-presentation=drawer]:pt-4.5">
        {step !== 'destination' && !only && (
          <HeaderIconButton ariaLabel="返回" onClick={() => setStep('destination')} className="-ml-2">
            <ArrowLeft />
          </HeaderIconButton>
        )}
        <div className="min-w-0">
          <SheetTitle>{{ destination: title, group: '选择群组', link: '公开链接' }[step]}</SheetTitle>
          {step === 'destination' && description && (
            <SheetDescription className="truncate">{description}</SheetDescription>
          )}
        </div>
      </header>
      {step === 'group' && onShareToGroup && (
        <ShareGroupPicker onShare={onShareToGroup} onShared={props.onShared} onClose={onClose} />
      )}
      {step === 'link' && onCreatePublicLink && (
        <PublicLinkPanel {...{ createdLinks, onCreatePublicLink, onRevokePublicLink, onClose }} />
      )}
      {step === 'destination' && (
        <div className="grid gap-2 overflow-y-auto px-5">
          {onShareToGroup && (
            <Destination
              icon={UsersRound}
              title="分享到群组"
              text="发送到群聊，成员可查看"
              onClick={() => setStep('group')}
            />
          )}
          {onCreatePublicLink && (
            <Destination
              icon={Link2}
              title="生成公开链接"
              text="拿到链接的人无需登录即可查看，可随时取消"
              onClick={() => setStep('link')}
            />
          )}
          {onShareExternal && (
            <Destination
              icon={ExternalLink}
              title="分享到外部"
              text={props.externalHint ?? 'App 打开系统分享，Web 下载到本地'}
              onClick={onLeave}
            />
          )}
        </div>
      )}
    </>
  )
}

interface DestinationProps {
  icon: LucideIcon
  title: string
  text: string
  onClick: () => void
}

const Destination = ({ icon: Icon, title, text, onClick }: DestinationProps) => (
  <button
    type="button"
    onClick={onClick}
    className="ui-control flex min-h-17 w-full items-center gap-3 rounded-card bg-fill px-3.5 py-3 text-left hover:bg-fill-hover"
  >
    <span className="grid size-10 shrink-0 place-items-center rounded-inner bg-fill">
      <Icon size={20} aria-hidden />
    </span>
    <span className="min-w-0 flex-1">
      <span className="block font-semibold tablet:text-sm">{title}</span>
      <span className="mt-0.5 block text-xs text-pretty text-muted-foreground">{text}</span>
    </span>
    <ChevronRight size={18} aria-hidden className="shrink-0 text-muted-foreground" />
  </button>
)
