import { isNativeApp } from '@/core/platform/platform'
import { Button } from '@/ui/form/Button'
import { MessageCardShell } from '../../MessageCardShell'
import { XiaohongshuDraftProps, type PublishDraft } from '../catalog/chatPropsSchemas'
import type { UiElement } from '../catalog/ChatUiCatalog'
import { copyDraftText } from './copyDraftText'
import { usePublishDraft } from './usePublishDraft'

export function XiaohongshuDraft({ props }: UiElement<'XiaohongshuDraft'>) {
  const { success, data } = XiaohongshuDraftProps.safeParse(props)
  return success ? <SocialPublishDraftCard draft={data} /> : null
}

/** A finished post for a social platform. The user can copy its text and pass its files to the platform's app. */
function SocialPublishDraftCard({ draft }: { draft: PublishDraft }) {
  const { title, platform, kind, assets } = draft
  const { label, mode, hasCover, savesFirst, copyText, isBusy, status, publish, save } = usePublishDraft(draft)
  const partOf = (at: number) => (kind === 'images' ? '' : at === 0 ? '成片 · ' : '封面 · ')
  const publishLabel = mode === 'manual' ? '存相册并打开微信' : hasCover ? '保存视频和封面' : `发布到${label}`
  return (
    <MessageCardShell inChat className="flex flex-col gap-2.5">
      <header>
        <p className="text-xs text-muted-foreground">{label}发布稿</p>
        <h3 className="font-semibold select-text">{title}</h3>
      </header>
      <p className="whitespace-pre-wrap select-text">{copyText}</p>
      <ol className="border-t border-border pt-2.5 text-xs text-muted-foreground">
        {assets.map(({ id, filename }, at) => (
          <li key={id} className="truncate">
            {at + 1}. {partOf(at)}
            {filename}
          </li>
        ))}
      </ol>
      <div className="flex flex-wrap gap-2">
        {platform === 'xiaohongshu' && (
          <Button size="sm" variant="secondary" onClick={() => void copyDraftText(title, '标题')}>
            复制标题
          </Button>
        )}
        <Button size="sm" variant="secondary" onClick={() => void copyDraftText(copyText, '正文和话题')}>
          复制正文和话题
        </Button>
        {isNativeApp() && (
          <>
            <Button size="sm" disabled={isBusy} onClick={() => void publish()}>
              {publishLabel}
            </Button>
            {!savesFirst && (
              <Button size="sm" variant="outline" disabled={isBusy} onClick={() => void save()}>
                保存到相册
              </Button>
            )}
          </>
        )}
      </div>
      <p role="status" className="text-xs text-muted-foreground">
        {status}
      </p>
    </MessageCardShell>
  )
}
