import type { PublishDraft } from '../catalog/chatPropsSchemas'

export type SocialPlatform = PublishDraft['platform']

/** `direct`: files go into the post; `editor`: into an editor, the words by the clipboard; `manual`: by hand. */
type PublishMode = 'direct' | 'editor' | 'manual'

export const SOCIAL_PUBLISH_PLATFORM_LABELS: Record<SocialPlatform, string> = {
  xiaohongshu: '小红书',
  douyin: '抖音',
  channels: '视频号',
}

export const SOCIAL_PUBLISH_MODES: Record<SocialPlatform, PublishMode> = {
  xiaohongshu: 'direct',
  douyin: 'editor',
  channels: 'manual',
}
