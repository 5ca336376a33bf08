/*
 * Checks the texts that a page's composer offers and the publishing prompt built for a drive
 * folder. The first test looks up scene and hint together by path and segment. The second queues
 * real handoffs and reads the prompt back from the handoff store.
 */
import { useChatHandoffStore } from '@/chat/screen/promptSheet/chatHandoff'
import { queueDrivePublishHandoff } from '../queueDrivePublishHandoff'
import { assetsInspirationWithMaterial, getRouteInspiration } from './pageScenes'
import { routeHint } from './routeHint'

// A scene and a hint are independent: `projects` has two ideas but no hint, and an empty segment
// gets the default scene and no hint.
test.each([
  ['/custom', 'baby_1', '和岚汐聊聊今天的育儿日常…', 2, '想整理或调整这个工作区，告诉我你想怎么用它。'],
  ['/custom', 'home', '和岚汐说一句话，让它陪你做点什么…', 0, '想整理或调整这个工作区，告诉我你想怎么用它。'],
  ['/goals', '', '和岚汐说一句话，让它陪你做点什么…', 0, undefined],
  ['/goals', 'projects', '和岚汐聊聊项目进展…', 2, undefined],
  ['/app-connections', 'connections', '让岚汐帮你连上常用服务…', 2, undefined],
  ['/notes', 'assets', '找文件、整理网盘，交给岚汐…', 3, '想找哪份文件？记得一点关键词就可以。'],
])('%s %s has its own placeholder, ideas and hint', (path, segment, placeholder, ideas, hint) => {
  const scene = getRouteInspiration(path, segment)
  expect([scene.placeholder, scene.inspirationItems.length, routeHint(path, segment)]).toEqual([
    placeholder,
    ideas,
    hint,
  ])
})

test('the prompt for publishing names the folder with its path in the drive', () => {
  const folder = { id: 'f', name: '春天', parentId: 'p' }
  const asked = (breadcrumb: { id: string; name: string }[]) => {
    expect(queueDrivePublishHandoff({ folder, breadcrumb, platform: 'douyin' })).toBe(true)
    return useChatHandoffStore.getState().waiting.at(-1)?.prompt
  }
  const end = '\n请先用 inspect_drive 查看这个文件夹（folderId: f）。'
  const way = [
    { id: 'top', name: '照片' },
    { id: 'p', name: '2026' },
  ]
  // The parentheses in `end` would form a regex group, so each is replaced by a dot.
  expect(asked(way)).toMatch(
    new RegExp(
      `^帮我把网盘里的素材整理成一条抖音内容。.*素材目录或文件名：照片 / 2026 / 春天${end.replace(/[()]/g, '.')}$`,
    ),
  )
  // This breadcrumb ends at `top`, not at the folder's parent `p`, so it is dropped and only the
  // folder's own name remains.
  expect(asked(way.slice(0, 1))).toContain(`素材目录或文件名：春天${end}`)
  const [publish] = assetsInspirationWithMaterial('照片 / 2026').inspirationItems
  expect(publish?.prompt.endsWith('素材目录或文件名：照片 / 2026')).toBe(true)
})
