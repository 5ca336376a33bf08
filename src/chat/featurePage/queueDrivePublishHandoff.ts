import type { SocialPlatform } from '@/chat/cards/genui/publish/socialPlatforms'
import { queueChatHandoff } from '@/chat/screen/promptSheet/chatHandoff'
import type { DriveFolder, DriveFolderListing } from '@/services/driveApi'
import { buildSocialPublishPrompt } from './inspiration/publishPrompts'

interface DrivePublishWish {
  folder: Pick<DriveFolder, 'id' | 'name' | 'parentId'>
  /** The breadcrumb of the listing that contains the folder. */
  breadcrumb: DriveFolderListing['breadcrumb']
  platform: SocialPlatform
}

/** Asks the assistant, in the home chat, to make a post from the files in a folder. The caller opens the chat. */
export function queueDrivePublishHandoff({ folder, breadcrumb, platform }: DrivePublishWish): boolean {
  // The listing may show another folder by now; its breadcrumb would then be wrong.
  const above = breadcrumb.at(-1)?.id === folder.parentId ? breadcrumb : []
  const material = [...above, folder].map(({ name }) => name).join(' / ')
  return queueChatHandoff({ prompt: buildSocialPublishPrompt(platform, material, folder.id) })
}
