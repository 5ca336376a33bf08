import type { PublishDraft } from '../catalog/chatPropsSchemas'

export type SocialPlatform = PublishDraft['platform']

/**
 * How the platform's app takes over a draft. `direct`: it opens with the files in a new post. `editor`: it opens with
 * the files in its editor, and the text is in the clipboard. `manual`: the user chooses the files from the photo
 * library.
 */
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
