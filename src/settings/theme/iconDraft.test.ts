import { toast } from 'sonner'
import { importIconPack } from './iconDraft'

const picture = (filename: string) => ({ fileId: `id of ${filename}`, filename, url: '/a', type: 'image' })
const say = {
  success: vi.spyOn(toast, 'success'),
  warning: vi.spyOn(toast, 'warning'),
  error: vi.spyOn(toast, 'error'),
}
const said = () => Object.values(say).flatMap(({ mock }) => mock.calls.map(([text]) => text))

beforeEach(() => Object.values(say).forEach((spy) => spy.mockClear()))

test('if several images match an icon the last one is used, and files without a match are listed', () => {
  const icons = importIconPack(['memory.png', 'Memory-icon.png', 'cat.png'].map(picture))
  expect(icons).toEqual({ memory: 'id of Memory-icon.png' })
  expect(said()).toEqual(['已导入 1 个图标', '已忽略 1 个未匹配的文件名：cat.png'])
})

test.each([
  ['no picture', [], '请选择图片文件'],
  ['strange names', ['cat.png'], '这些文件名都没有对应到图标名，请按图标 key 重命名后再导入'],
])('%s: nothing is imported', (_, names, complaint) => {
  expect(importIconPack(names.map(picture))).toEqual({})
  expect(said()).toEqual([complaint])
})
