import { Hono } from 'hono'
import { chatRecordRoutes } from '../chatRecords/chatRecordRoutes.ts'
import { importNextRecord } from '../chatRecords/importNextRecord.ts'
import { recordScene } from '../chatRecords/recordScene.ts'
import { driveFolderRoutes } from '../drive/driveFolders.ts'
import { fillDrive } from '../drive/fillDrive.ts'
import { mediaOf, mediaUrlAt, TEN_YEARS, type Media } from '../media.ts'
import { withoutCompanions } from '../media/livePhotos.ts'
import { sweepPendingUploads } from '../media/pendingUploads.ts'
import { makeNextCover } from '../media/videoCovers.ts'
import { videoFrameRoutes, videoRoutes } from '../media/videos.ts'
import { describeFolder } from '../messages.ts'
import { driveProposalRoutes, driveProposalsOf } from '../proposals/changeProposals.ts'
import { driveFoldersOf } from '../resources/driveFolderTable.ts'
import { linkPreviewRoutes } from '../resources/linkPreview.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { playTune } from '../scenes/playTune.ts'
import type { CardMaker } from '../scenes/Scene.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import { looseFiles } from '../tools/driveTools.ts'
import { userClock } from '../userClock.ts'
import type { ServerFeature } from './ServerFeature.ts'

/** Makes a card for a sound file that can be played. */
const soundCard =
  (type: 'audio' | 'music', filename: string, duration: number, more: object = {}): CardMaker =>
  ({ world, turn }) => {
    const bytes = playTune(duration)
    const file = { type: 'audio', mimeType: 'audio/wav', filename, size: bytes.length, duration, ...more }
    const { id } = mediaOf(world).insert(turn.userId, file)
    void world.files.write(id, bytes)
    const card = { ...file, type, id, url: mediaUrlAt(world, turn.origin, id, TEN_YEARS) }
    return { event: `${type}_created`, card }
  }

const driveProposal: CardMaker = ({ world, turn }) => {
  const loose = looseFiles(world, turn.userId).slice(-7)
  const to = `照片/${userClock(world, turn.userId).day().slice(0, 4)}`
  const proposal = driveProposalsOf(world).insert(turn.userId, {
    status: 'pending',
    folders: [{ name: to.slice(3), path: to }],
    moves: loose.map(({ id, filename }) => ({ fileId: id, filename, from: '我的网盘', to })),
    privates: [],
    applied: null,
    errors: [],
  })
  const card = { ...proposal, type: 'drive_change_proposal', summary: '把散落的文件收进一个文件夹' }
  return { event: 'drive_change_proposal_created', card }
}

const directory: CardMaker = ({ world, turn }) => {
  const folders = driveFoldersOf(world)
  const name = '旅行照片'
  const known = folders.all(turn.userId).find((folder) => folder.name === name && !folder.parentId)
  const { id } = known ?? folders.insert(turn.userId, { name, parentId: null })
  const inside = withoutCompanions(mediaOf(world).all(turn.userId).filter(isNotDeleted)).filter(
    (file) => file.folderId === id,
  )
  const totalSize = inside.reduce((sum, { size }) => sum + size, 0)
  return {
    card: { type: 'directory', id, name, fileCount: inside.length, folderCount: 0, totalSize },
  }
}

export const drive: ServerFeature = {
  openRoutes: videoFrameRoutes,
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/', videoRoutes(world))
      .route('/', linkPreviewRoutes(world))
      .route('/drive', driveFolderRoutes(world))
      .route('/', driveProposalRoutes(world))
      .route('/wechat-records', chatRecordRoutes(world)),
  tick: (world, now) => {
    void makeNextCover(world, now)
    void importNextRecord(world, now)
    sweepPendingUploads(world, now)
  },
  scenes: {
    '#record': recordScene,
    '#drive': {
      about: '往网盘里放照片、声音、视频、文档和网页，后面写张数，如 #drive 1000',
      async play(writer, rest) {
        const count = Math.min(Number.parseInt(rest, 10) || 40, 5000)
        await fillDrive({ world: writer.world, turn: writer.turn, wait: (time) => writer.wait(time) }, count)
        await writer.say(`放好了，${count} 张照片，还有几段声音和视频、几份文档和网页。`)
      },
    },
  },
  cards: {
    drive: driveProposal,
    directory,
    audio: soundCard('audio', '海浪.wav', 24),
    music: soundCard('music', '退潮.wav', 96, { title: '退潮', artist: '小汐' }),
  },
  cardRecords: {
    driveFolders: (world, { userId, id }: Stored) => describeFolder(world, userId, id),
    driveProposals: (_, proposal: object) => ({ ...proposal }),
    media: (_, { privacy, filename, title, artist }: Media) => (privacy ? undefined : { filename, title, artist }),
  },
}
