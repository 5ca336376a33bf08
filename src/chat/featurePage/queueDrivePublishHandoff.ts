import type { SocialPlatform } from '@/chat/cards/genui/publish/socialPlatforms'
import { queueChatHandoff } from '@/chat/screen/promptSheet/chatHandoff'
import type { DriveFolder, DriveFolderListing } from '@/services/driveApi'
import { buildSocialPublishPrompt } from './inspiration/publishPrompts'

interface DrivePublishWish {
  folder: Pick<DriveFolder, 'id' | 'name' | 'parentId'>
  /** Of the listing in which the folder stands. */
  breadcrumb: DriveFolderListing['breadcrumb']
  platform: SocialPlatform
}

/** Has the home chat make a post of what lies in a folder. The caller opens the chat. */
export function queueDrivePublishHandoff({ folder, breadcrumb, platform }: DrivePublishWish): boolean {
  // The listing may have moved on since the folder was chosen.
  const above = breadcrumb.at(-1)?.id === folder.parentId ? breadcrumb : []
  const material = [...above, folder].map(({ name }) => name).join(' / ')
  return queueChatHandoff({ prompt: buildSocialPublishPrompt(platform, material, folder.id) })
}
