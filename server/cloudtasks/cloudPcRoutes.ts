import { cpus, freemem, loadavg, totalmem } from 'node:os'
import { Hono } from 'hono'
import { readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { changeSettings, cloudPcOf, describeCloudPc, switchPower, updateSoftware } from './cloudPc.ts'
import { describeDisk, expandDisk, renewDisk, setUpDisk } from './disk.ts'
import { folderOf } from './projects/folder.ts'
import { projectsOf } from './projects/projectRecords.ts'

export function cloudPcRoutes(world: World) {
  return new Hono<SignedIn>()
    .get('/', (c) => c.json({ ...describeCloudPc(world, c.var.userId), ...describeDisk(world, c.var.userId) }))
    .patch('/settings', async (c) => c.json(changeSettings(world, c.var.userId, await readBody(c))))
    .post('/power', async (c) => {
      switchPower(world, c.var.userId, (await readBody(c)).action)
      return c.json({ pc: describeCloudPc(world, c.var.userId).pc })
    })
    .post('/node/update', (c) => c.json(updateSoftware(world, c.var.userId)))
    .post('/disk/init', async (c) => c.json(setUpDisk(world, c.var.userId, await readBody(c))))
    .post('/disk/expand', async (c) => c.json(expandDisk(world, c.var.userId, (await readBody(c)).sizeGb)))
    .post('/disk/renew', (c) => c.json(renewDisk(world, c.var.userId)))
}

const GB = 1024 ** 3

/**
 * CPU and memory are those of the computer that runs this server. The used disk space is the size of all project
 * folders.
 */
export function environmentOf(world: World, userId: string) {
  const { isOn: online } = cloudPcOf(world, userId)
  const { disk } = describeDisk(world, userId)
  const files = projectsOf(world)
    .all(userId)
    .flatMap(({ id }) => folderOf(world, userId, id)?.files ?? [])
  const storage = disk && {
    totalBytes: disk.sizeGb * GB,
    usedBytes: files.reduce((sum, { size }) => sum + size, 0),
  }
  if (!online) return { online, storage }
  const cores = cpus()
  const usagePct = Math.min((loadavg()[0]! / cores.length) * 100, 100)
  return {
    online,
    storage,
    cpu: { usagePct, cores: cores.length, freqMhz: cores[0]?.speed },
    memory: { totalBytes: totalmem(), usedBytes: totalmem() - freemem() },
  }
}
