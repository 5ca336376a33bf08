import type { SocialPlatform } from '@/chat/cards/genui/publish/socialPlatforms'

const PROMPTS: Record<SocialPlatform, string> = {
  xiaohongshu:
    '帮我把网盘里的素材整理成一篇小红书笔记。先查找我指定的目录或文件，如果有发布文案请先读取。组织标题、正文和话题，按顺序选轮播图，或选视频和封面，最后生成小红书发布稿卡片让我确认。素材目录或文件名：',
  douyin:
    '帮我把网盘里的素材整理成一条抖音内容。先查找我指定的目录或文件，如果有发布文案请先读取。抖音没有单独的标题栏，正文写成短句、开头先把看点说清楚，最后接话题；按顺序选图，或选一条成片。素材只能带进抖音编辑页，文案要我自己粘贴，所以正文要适合直接复制。最后生成抖音发布稿卡片让我确认。素材目录或文件名：',
  channels:
    '帮我把网盘里的素材整理成一条视频号内容。先查找我指定的目录或文件，如果有发布文案请先读取。视频号只要描述和话题，描述写成完整的一段、前两句就要交代清楚；选一条成片或按顺序选图。视频号不接收第三方素材，卡片会帮我把素材存进相册，我再从微信里发表。最后生成视频号发布稿卡片让我确认。素材目录或文件名：',
}

/** With this prompt, the assistant first asks on which platform to publish. */
export const PUBLISH_ANY_PLATFORM_PROMPT =
  '帮我把网盘里的素材做成发布稿。先问我要发到小红书、抖音还是视频号，再按那个平台的文案口径整理标题、正文和话题，按顺序选图或选视频，最后生成发布稿卡片让我确认。素材目录或文件名：'

/** The prompt that asks the assistant to make a post for one platform from files in the drive. */
export function buildSocialPublishPrompt(platform: SocialPlatform, material: string, folderId?: string): string {
  const prompt = PROMPTS[platform] + material
  return folderId ? `${prompt}\n请先用 inspect_drive 查看这个文件夹（folderId: ${folderId}）。` : prompt
}
