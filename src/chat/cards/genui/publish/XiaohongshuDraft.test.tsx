import { fireEvent, render, screen } from '@testing-library/react'
import { nativePlugins } from '@/core/platform/nativePlugins'
import * as platform from '@/core/platform/platform'
import * as saving from '@/media/saving/saveToDevice'
import { UploadApi } from '@/services/UploadApi'
import { XiaohongshuDraft } from './XiaohongshuDraft'

const image = (id: string) => ({ id, filename: `${id}.jpg`, mimeType: 'image/jpeg' as const })
const show = (draft: object) =>
  render(
    <XiaohongshuDraft
      props={{ title: '海', body: '风', tags: ['赶海'], kind: 'images', assets: ['a', 'b', 'c'].map(image), ...draft }}
    />,
  )

test('in a browser the text can be copied, and the card says that the rest works in the phone app', async () => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  show({})
  expect(screen.getAllByRole('button').map(({ textContent }) => textContent)).toEqual(['复制标题', '复制正文和话题'])
  expect(screen.getByRole('status').textContent).toMatch('在岚汐记 App 打开这条聊天')
  fireEvent.click(screen.getByRole('button', { name: '复制正文和话题' }))
  expect(writeText.mock.calls).toEqual([['风\n\n#赶海']])
})

test('only files that reached the photo library count as saved, and these are not saved twice', async () => {
  vi.spyOn(platform, 'isNativeApp').mockReturnValue(true)
  vi.spyOn(platform, 'getPlatformName').mockReturnValue('android')
  vi.spyOn(UploadApi, 'getFileUrl').mockImplementation(async (id) => ({ url: `https://a.cn/${id}` }))
  let lost = ['b', 'c']
  const save = vi.spyOn(saving, 'downloadRemoteFileToDevice')
  save.mockImplementation(async (url) => (lost.some((id) => url.endsWith(id)) ? 'documents' : 'gallery'))
  const openApp = vi.fn(async () => ({ opened: true }))
  Object.assign(nativePlugins, { socialPublishShare: { openApp } })
  show({ platform: 'channels' })
  const publish = () => fireEvent.click(screen.getByRole('button', { name: '存相册并打开微信' }))
  publish()
  expect(await screen.findByText('已保存到相册 1/3 项。其余可能在本地文档，请检查相册权限。')).toBeTruthy()
  lost = []
  publish()
  expect(await screen.findByText(/^素材已存进相册/)).toBeTruthy()
  expect(save.mock.calls.map(([, name]) => name)).toEqual(['a.jpg', 'b.jpg', 'c.jpg', 'b.jpg', 'c.jpg'])
})
