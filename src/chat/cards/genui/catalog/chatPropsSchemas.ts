import { z } from 'zod'

/** The next steps that the assistant can suggest, with the data that each of them needs. */
export const ChatSuggestionProps = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('relax'),
    exercise: z.object({
      type: z.literal('meditation'),
      exerciseId: z.string().regex(/^[a-z\d_]+$/),
      exerciseType: z.enum(['breathing', 'meditation']),
      title: z.string(),
      icon: z.string(),
      description: z.string(),
      durationSeconds: z.number().int().min(60).max(1800),
    }),
  }),
  z.object({
    kind: z.literal('todo_review'),
    items: z
      .array(z.object({ id: z.string(), title: z.string(), time: z.string().nullable() }))
      .min(1)
      .max(3),
    date: z.string(),
  }),
  z.object({ kind: z.literal('todo_draft'), text: z.string(), date: z.string() }),
  z.object({ kind: z.literal('habit'), habitId: z.string(), title: z.string(), date: z.string() }),
  z.object({ kind: z.literal('note_draft'), text: z.string() }),
])

export const ChatChoiceProps = z.object({
  question: z.string().min(1).max(60),
  detail: z.string().max(200).optional(),
  options: z
    .array(
      z
        .string()
        .min(1)
        .max(30)
        .regex(/^[^\r\n]*$/),
    )
    .min(2)
    .max(3),
  answered: z.string().max(30).optional(),
})

const ASSET_TYPES = ['image/jpeg', 'image/png', 'image/webp', 'video/mp4', 'video/quicktime'] as const

export const XiaohongshuDraftProps = z
  .object({
    title: z.string().min(1).max(20),
    body: z.string().min(1).max(1000),
    tags: z.array(z.string().min(1).max(50)).max(10),
    platform: z.enum(['xiaohongshu', 'douyin', 'channels']).default('xiaohongshu'),
    kind: z.enum(['images', 'video']),
    assets: z
      .array(
        z.object({
          id: z.string().regex(/^[\w-]{1,100}$/),
          filename: z.string().min(1).max(255),
          mimeType: z.enum(ASSET_TYPES),
        }),
      )
      .min(1)
      .max(18),
  })
  // A video draft has one video, and after it at most one picture as its cover.
  .refine(
    ({ kind, assets }) =>
      (kind === 'images' || assets.length <= 2) &&
      new Set(assets.map(({ id }) => id)).size === assets.length &&
      assets.every(({ mimeType }, at) => mimeType.startsWith('video/') === (kind === 'video' && at === 0)),
  )

export type PublishDraft = z.infer<typeof XiaohongshuDraftProps>
export type PublishAsset = PublishDraft['assets'][number]
