/** Public links to messages, which are read without a sign-in, and invitations to the app. */
import { randomBytes } from 'node:crypto'
import { Hono } from 'hono'
import { withoutSecrets } from '../../src/markdown/secrets/withoutSecrets.ts'
import { accountsOf } from '../accounts/accounts.ts'
import { textWithBlocks } from '../assistant/blocks.ts'
import { acceptInvite } from '../growth/invites.ts'
import { badRequest, notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { remainingMedia, type describeMedia } from '../media.ts'
import { sendFile } from '../media/mediaFiles.ts'
import {
  describeMessage,
  isHiddenFromOthers,
  mediaIdsOf,
  messagesByTime,
  messagesOf,
  type Message,
} from '../messages.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findOwn, insertOnce } from './collection.ts'
import { isNotDeleted } from './trash.ts'

interface Ask {
  clientId: string
  sessionId: string
  messageIds: string[]
}

interface Share {
  token: string
  messageIds: string[]
}
/**
 * The signature in the URL of a picture within a text. It is removed, because it would open the picture for years after
 * the link was revoked.
 */
const SIGNED_ADDRESS = /(\/api\/media\/[\w-]+)\?[^\s)"'<>]*/g

/** The typed and the spoken text of a message, as anybody with the link may read it. */
function wordsOf(world: World, message: Message) {
  const say = (words: unknown) =>
    isHiddenFromOthers(world, message) ? '' : withoutSecrets(asText(words).replace(SIGNED_ADDRESS, '$1'))
  return { content: say(textWithBlocks(message)), voiceText: say(message.voiceText) }
}

const hasSecrets = (message: Message) =>
  [textWithBlocks(message), asText(message.voiceText)].some((words) => withoutSecrets(words) !== words)

const sharesOf = (world: World) => world.records.table<Share>('publicShares')

export function publicShareRoutes(world: World) {
  const shares = sharesOf(world)
  return new Hono<SignedIn>()
    .post('/', async (c) => {
      const { clientId, sessionId, messageIds } = await readBody<Ask>(c)
      const chosen = messagesByTime(world, c.var.userId).filter((each) =>
        messageIds ? messageIds.includes(each.id) : each.sessionId === sessionId,
      )
      if (!chosen.length) throw badRequest('没有可以分享的消息')
      const { record } = insertOnce(shares, c.var.userId, {
        clientId,
        token: randomBytes(18).toString('base64url'),
        messageIds: chosen.map((message) => message.id),
      })
      const url = `/share/message?token=${record.token}`
      return c.json({ id: record.id, url, hidesSecrets: chosen.some(hasSecrets) }, 201)
    })
    .delete('/:id', (c) => {
      const { userId } = c.var
      const { messageIds } = findOwn(shares, userId, c.req.param('id'), '分享')
      // This also revokes earlier links to the same messages, because the app has no list where users can revoke them.
      for (const share of shares.all(userId)) {
        const left = share.messageIds.filter((id) => !messageIds.includes(id))
        if (left.length === share.messageIds.length) continue
        if (left.some((id) => messagesOf(world).find(userId, id))) shares.update(share, { messageIds: left })
        else shares.remove(share)
      }
      return c.json({ message: 'ok' })
    })
}

export function publicRoutes(world: World) {
  const findShare = (token: string) => {
    const share = sharesOf(world)
      .ofAllUsers()
      .find((each) => each.token === token)
    if (!share) throw notFound('分享')
    return share
  }
  const sharedMessages = ({ userId, messageIds }: ReturnType<typeof findShare>) =>
    messagesByTime(world, userId).filter(({ id }) => messageIds.includes(id))
  return new Hono()
    .get('/messages/:token', (c) => {
      const share = findShare(c.req.param('token'))
      const shared = sharedMessages(share)
      // The author has deleted all messages of this link.
      if (!shared.length) throw notFound('分享')
      // This URL stops working when the link is revoked. A signed URL would still open the file for weeks after that.
      const publicFile = ({ id, filename, size, mimeType }: ReturnType<typeof describeMedia>) => {
        const url = `${new URL(c.req.url).origin}/api/public/messages/${share.token}/files/${id}`
        return { url, thumbnailUrl: mimeType.startsWith('image/') ? url : null, filename, size, mimeType }
      }
      const living = (file: ReturnType<typeof describeMedia> | undefined) =>
        file && isNotDeleted(file) ? publicFile(file) : undefined
      const messages = shared.map((message) => {
        const { id, role, createdAt, imageFiles = [], ...other } = describeMessage(world, c, message)
        return {
          id,
          role,
          createdAt,
          ...wordsOf(world, message),
          images: imageFiles.filter(isNotDeleted).map(publicFile),
          video: living(other.videoFile),
          audio: living(other.audioFile),
          file: living(other.fileFile),
          cardType: message.type === 'card' ? (message.card as { type?: string })?.type : undefined,
        }
      })
      const words = messages.find(({ content }) => content && content !== '[图片]')?.content ?? ''
      return c.json({
        title: words.split('\n', 1)[0]!.slice(0, 30) || '分享的对话',
        authorName: accountsOf(world).find(share.userId)?.username ?? '',
        messageCount: messages.length,
        sharedAt: share.createdAt,
        messages,
      })
    })
    .get('/messages/:token/files/:id', (c) => {
      const share = findShare(c.req.param('token'))
      const ids = sharedMessages(share).flatMap(mediaIdsOf)
      const [media] = remainingMedia(world, share.userId, ids.includes(c.req.param('id')) ? [c.req.param('id')] : [])
      if (!media || !isNotDeleted(media)) throw notFound('文件')
      return sendFile(world, c, media.id, 'no-cache')
    })
}

export function inviteRoutes(world: World) {
  const accounts = accountsOf(world)
  return new Hono<SignedIn>()
    .get('/invite-code', (c) => c.json({ inviteCode: accounts.find(c.var.userId)?.inviteCode }))
    .get('/invite-records', (c) =>
      c.json(
        accounts.invitedBy(c.var.userId).map(({ id, username, avatar, createdAt, invitedAt }) => ({
          id,
          inviteCode: accounts.find(c.var.userId)?.inviteCode,
          createdAt: invitedAt ?? createdAt,
          invitee: { username, avatar },
        })),
      ),
    )
    .post('/use-invite-code', async (c) => {
      const refusal = acceptInvite(world, c.var.userId, asText((await readBody(c)).code))
      return c.json(refusal ? { success: false, message: refusal } : { success: true })
    })
}
