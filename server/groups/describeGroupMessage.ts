/** A group's message as its members see it, with the file, page or quote that it shows. */
import type { Context } from 'hono'
import { describeMedia, mediaOf, mediaUrl, privateIds, type Media } from '../media.ts'
import { withCurrentUrls } from '../messages.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { allWebPagesOf } from '../resources/webPages.ts'
import type { World } from '../World.ts'
import { joinedText, PREVIEWS } from './describeGroup.ts'
import { describeShare, groupMessageText } from './groupMessageText.ts'
import { GROUP_OWNER_ID, groupMessagesOf, groupsOf, publicProfileOf, type GroupMessage } from './groupRecords.ts'

export function describeGroupMessage(world: World, c: Context, message: GroupMessage) {
  const { userId: groupId, authorId, fileId: _fileId, pageToken, quotedMessageId, share, ...fields } = message
  const author = publicProfileOf(world, authorId)
  if (message.recalled) {
    const { id, role, type, createdAt } = message
    return { id, role, type, createdAt, recalled: true, content: '', author }
  }
  const quoted = quotedMessageId ? groupMessagesOf(world).find(groupId, quotedMessageId) : undefined
  const members = groupsOf(world).find(GROUP_OWNER_ID, groupId)?.members ?? []
  const hasRead = (each: (typeof members)[number]) => each.userId !== authorId && each.readAt >= message.createdAt
  return {
    ...fields,
    author,
    content: message.type === 'system' ? joinedText(world, message) : groupMessageText(world, message),
    readCount: members.filter(hasRead).length,
    memberCount: members.length,
    quoted: quoted ? describeQuoted(world, c, quoted) : null,
    ...fileOf(world, c, message),
    ...(pageToken && pageOf(world, c, pageToken)),
    ...(share && { share: withCurrentUrls(world, c, describeShare(world, authorId, share)) }),
  }
}

/** A file that its sender has made private or deleted can't be opened by the others either. */
function fileOf(world: World, c: Context, { type, authorId, fileId }: GroupMessage) {
  if (!fileId) return {}
  const media = mediaOf(world).find(authorId, fileId)
  if (privateIds(world, authorId, [fileId]).length) return { voiceText: '', privacyLocked: true }
  if (!media || !isNotDeleted(media)) return { voiceText: '', fileDeleted: true }
  return { [type === 'voice' ? 'audio' : type]: showMedia(world, c, media) }
}

/** Leaves out the private fields of a file, such as the place where a photo was taken. */
function showMedia(world: World, c: Context, media: Media) {
  const { id, url, thumbnailUrl, filename, size, mimeType, ...more } = describeMedia(world, c, media)
  const { width, height, duration, aiDescription, livePhotoVideo } = more
  return { id, url, thumbnailUrl, filename, size, mimeType, width, height, duration, aiDescription, livePhotoVideo }
}

/** `content` stays empty, because the card already shows the title of the page. */
function pageOf(world: World, c: Context, token: string) {
  const none = { type: 'webpage', id: token, token }
  const page = allWebPagesOf(world).findOfAnyUser(token)
  if (!page || !isNotDeleted(page)) return { content: '', card: { ...none, deleted: true } }
  if (page.privacy) return { content: '', card: none, privacyLocked: true }
  const { title, description, createdAt, screenshotId } = page
  const screenshotUrl = screenshotId ? mediaUrl(world, c, screenshotId) : ''
  return { content: '', card: { ...none, title, description, createdAt, screenshotUrl } }
}

function describeQuoted(world: World, c: Context, quoted: GroupMessage) {
  const { id, role, type, recalled, authorId } = quoted
  const { name: authorName } = publicProfileOf(world, authorId)
  if (recalled) return { id, role, type: 'text', content: '消息已撤回', authorName }
  const media = mediaOf(world).find(authorId, quoted.fileId ?? '')
  const isSeen = media && (type === 'image' || type === 'video') && isNotDeleted(media)
  const { url, thumbnailUrl } = isSeen ? describeMedia(world, c, media) : {}
  return {
    id,
    role,
    type,
    content: groupMessageText(world, quoted) || PREVIEWS[type],
    authorName,
    mediaUrl: url,
    thumbnailUrl,
  }
}
