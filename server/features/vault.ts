import { Hono } from 'hono'
import { allMediaOf } from '../media.ts'
import { drawPicture } from '../scenes/drawPicture.ts'
import type { SignedIn } from '../session.ts'
import { privatePageRoutes } from '../vault/privatePages.ts'
import { sweepUploads, vaultObjectRoutes } from '../vault/vaultObjects.ts'
import { vaultRoutes } from '../vault/vaultRoutes.ts'
import type { ServerFeature } from './ServerFeature.ts'

const OLD_FILES = ['旧照片 1.png', '旧照片 2.png', '旧照片 3.png']

export const vault: ServerFeature = {
  openRoutes: vaultObjectRoutes,
  routes: (world) =>
    new Hono<SignedIn>().route('/privacy/vault', vaultRoutes(world)).route('/pages', privatePageRoutes(world)),
  tick: sweepUploads,
  scenes: {
    '#legacy': {
      about: '在隐私空间里留下三张还没有加密的旧照片',
      async play(writer) {
        const { world, turn } = writer
        const bytes = drawPicture()
        for (const filename of OLD_FILES) {
          const size = { width: 480, height: 320, size: bytes.length }
          const file = { type: 'image', mimeType: 'image/png', filename, privacy: true, ...size }
          await world.files.write(allMediaOf(world).insert(turn.userId, file).id, bytes)
        }
        await writer.say('隐私空间里有三张以前的照片，还没有加密。')
      },
    },
  },
}
