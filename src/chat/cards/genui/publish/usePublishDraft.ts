import { useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isNativeApp } from '@/core/platform/platform'
import { isAndroidNative } from '@/media/files/fileActions'
import { useBusy } from '@/ui/form/useBusy'
import type { PublishDraft } from '../catalog/chatPropsSchemas'
import { copyDraftText } from './copyDraftText'
import { SOCIAL_PUBLISH_MODES, SOCIAL_PUBLISH_PLATFORM_LABELS } from './socialPlatforms'
import { openSocialApp, saveDraftAssetToGallery, shareDraftMedia } from './socialShare'

/** Passes a draft to the app of its social platform. `status` tells the user about the progress and the next step. */
export function usePublishDraft(draft: PublishDraft) {
  const { platform, kind, assets, body, tags } = draft
  const { isBusy, run: runBusy } = useBusy()
  const [status, setStatus] = useState('')
  const [saved] = useState(() => new Set<string>())

  const label = SOCIAL_PUBLISH_PLATFORM_LABELS[platform]
  const mode = SOCIAL_PUBLISH_MODES[platform]
  const hasCover = kind === 'video' && assets.length === 2
  const savesFirst = mode === 'manual' || hasCover
  const copyText = [body, tags.map((tag) => `#${tag}`).join(' ')].filter(Boolean).join('\n\n')
  const savedCount = () => `已保存到相册 ${saved.size}/${assets.length} 项`

  const run = (act: () => Promise<void>, describeFailure: () => string) =>
    runBusy(async () => {
      try {
        await act()
      } catch (failure) {
        appLogger.warn('[SocialPublish] 素材交付失败', { error: failureText(failure) })
        setStatus(describeFailure())
      }
    })
  const saveAll = async (): Promise<boolean> => {
    setStatus('正在保存到相册…')
    for (const asset of assets) if (!saved.has(asset.id) && (await saveDraftAssetToGallery(asset))) saved.add(asset.id)
    const isComplete = saved.size === assets.length
    if (!isComplete) setStatus(`${savedCount()}。其余可能在本地文档，请检查相册权限。`)
    return isComplete
  }

  const saveThenOpen = async () => {
    if (!(await saveAll())) return
    const isCopied = mode === 'manual' && (await copyDraftText(copyText, '正文和话题'))
    const isOpened = await openSocialApp(platform).catch(() => false)
    const done = `素材已存进相册${isCopied ? '，文案已复制' : ''}。`
    setStatus(done + (isOpened ? `回到${label}按顺序选择素材即可。` : `请手动打开${label}选择素材。`))
  }
  const handOver = async () => {
    setStatus(`正在准备${label}素材…`)
    const isCopied = mode === 'editor' && (await copyDraftText(copyText, '正文和话题'))
    if (!(await shareDraftMedia(draft, platform)))
      return setStatus(`没打开${label}。请点「保存到相册」，再从${label}导入素材。`)
    const next = mode === 'editor' ? `编辑页${isCopied ? '，文案也复制好了' : ''}。` : '。粘贴文案后点「发布」。'
    setStatus(`已打开${label}，素材已带入${next}`)
  }
  const saveOnly = async () => {
    if (!(await saveAll())) return
    setStatus(`已保存到相册。请打开${label}按卡片顺序选素材，再粘贴文案。`)
    await openSocialApp(platform).catch(() => false)
  }
  const describeUnsaved = () => `${savedCount()}，请重试剩余素材。`

  return {
    label,
    mode,
    hasCover,
    savesFirst,
    copyText,
    isBusy,
    status: status || describeNextStep({ label, mode, hasCover }),
    publish: () =>
      run(savesFirst ? saveThenOpen : handOver, () =>
        mode === 'manual' ? describeUnsaved() : '没完成，请重试，或点「保存到相册」后导入。',
      ),
    save: () => run(saveOnly, describeUnsaved),
  }
}

function describeNextStep({ label, mode, hasCover }: { label: string; mode: string; hasCover: boolean }): string {
  if (!isNativeApp())
    return mode === 'manual'
      ? '在岚汐记 App 打开这条聊天，就能把素材存进相册，再去微信视频号发表。'
      : '在岚汐记 App 打开这条聊天，就能把素材一键带到发布页。'
  if (mode === 'manual') return '视频号不接收第三方素材：存进相册后，在微信 → 视频号里选素材发表。'
  if (hasCover) return `视频和封面先保存到相册，再打开${label}按顺序选择素材。`
  if (!isAndroidNative()) return `点「发布到${label}」用系统分享面板交出素材；标题和话题请从上方复制。`
  return mode === 'editor'
    ? `点「发布到${label}」把素材带进编辑页；标题和话题请从上方复制粘贴。`
    : `先复制文案，再点「发布到${label}」，素材会直接带入。`
}
