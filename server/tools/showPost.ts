/** The tool with which a model drafts a post for social media from the user's photos. The user publishes it. */
import { z } from 'zod'
import { XiaohongshuDraftProps } from '../../src/chat/cards/genui/catalog/chatPropsSchemas.ts'
import { singleBlock } from '../assistant/blocks.ts'
import { notFound } from '../http/errors.ts'
import { mediaOf } from '../media.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { tool } from './Tool.ts'

/**
 * These field rules come from the card's own schema, so the model's text meets the same limits as
 * the card. The kind and the assets are not asked of the model; run derives them from the files.
 */
const { title, body, tags, platform } = XiaohongshuDraftProps.shape

export const showPost = tool({
  name: 'show_post',
  description: '用用户的照片或一段视频，拟一份小红书、抖音或视频号的发布稿。发不发由用户',
  input: z.object({
    title,
    body,
    tags: tags.default([]),
    platform,
    files: z.array(z.string()).min(1).max(18).describe('id 或文件名'),
  }),
  run({ world, userId, isCall }, { files, ...post }) {
    if (isCall) return { said: '通话里看不到发布稿，请用户回到聊天里再说。' }
    // The newest first, because several photos may have the same name.
    const own = mediaOf(world).all(userId).filter(isNotDeleted).reverse()
    // Keeps the order in which the files were named. A single unknown name fails the whole post,
    // so no draft appears with a file left out.
    const assets = files.map((name) => {
      const file = own.find(({ id, filename }) => id === name || filename === name)
      if (!file) throw notFound('文件')
      return { id: file.id, filename: file.filename, mimeType: file.mimeType }
    })
    // The first file decides, and files.min(1) guarantees that there is one. A photo followed by a
    // video gives 'images'; whether such a mix is accepted is left to the schema below.
    const kind = assets[0]!.mimeType.startsWith('video/') ? 'video' : 'images'
    // A refusal by the schema is returned as text instead of thrown, which tells the model what it
    // can choose instead.
    const { success, data } = XiaohongshuDraftProps.safeParse({ ...post, kind, assets })
    if (!success) return { said: '只能用几张不同的照片，或者一段视频加一张封面。格式是 JPEG、PNG、WebP、MP4 或 MOV。' }
    return {
      said: '发布稿给用户看了，里面有的不要再说一遍。',
      block: {
        ...singleBlock('XiaohongshuDraft', data),
        words: [data.title, data.body, data.tags.map((tag) => `#${tag}`).join(' ')].join('\n\n'),
      },
    }
  },
})
