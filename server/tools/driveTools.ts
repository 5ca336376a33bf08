/** The tool that suggests folders for files in the drive. */
import { z } from 'zod'
import { mediaOf, type Media } from '../media.ts'
import { withoutCompanions } from '../media/livePhotos.ts'
import { driveProposalsOf } from '../proposals/changeProposals.ts'
import { isNotDeleted } from '../resources/trash.ts'
import type { World } from '../World.ts'
import { saveOnce } from './saveOnce.ts'
import { tool } from './Tool.ts'

const PLACES: Readonly<Record<string, string>> = { image: '照片', video: '视频', audio: '音频' }
const MAX_FILES = 50

/**
 * Files in the drive that are in no folder. The covers of videos and the files of saved web pages are left out, because
 * the drive doesn't list them.
 */
export const looseFiles = (world: World, userId: string): Media[] =>
  withoutCompanions(mediaOf(world).all(userId).filter(isNotDeleted)).filter(
    (file) => !file.folderId && file.type !== 'thumbnail' && !file.webPage,
  )

export const proposeDriveOrder = tool({
  name: 'propose_drive_order',
  description: '给网盘里散落的文件提一份归档建议，等你确认',
  input: z.object({}),
  run(context) {
    const { world, userId } = context
    const files = looseFiles(world, userId).slice(-MAX_FILES)
    if (!files.length) return { said: '网盘里没有散落的文件，不用整理。' }
    const moves = files.map(({ id, filename, type }) => {
      const to = PLACES[type] ?? '文档'
      return { fileId: id, filename, from: '我的网盘', to }
    })
    const folders = [...new Set(moves.map(({ to }) => to))].map((name) => ({ name, path: name }))
    const told = { folders, moves }
    const proposal = saveOnce(driveProposalsOf(world), context, told, () => ({
      ...told,
      status: 'pending' as const,
      privates: [],
      applied: null,
      errors: [],
    }))
    return {
      said: `最近有 ${files.length} 个文件还散在外面。可以这样收，你点头我才动：`,
      card: {
        event: 'drive_change_proposal_created',
        card: { ...proposal, type: 'drive_change_proposal', summary: '把散落的文件按种类收好' },
      },
    }
  },
})
