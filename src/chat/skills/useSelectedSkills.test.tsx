import { act, renderHook } from '@testing-library/react'
import { removeFromCache, updateInCache } from '@/localdata/queryCache/removeFromCache'
import { useSelectedSkills } from './useSelectedSkills'

test('a selected skill shows its new name when it is renamed, and is deselected when it is deleted', async () => {
  const { result } = renderHook(useSelectedSkills)
  const own = { id: '1', slug: 'report', name: '周报' }
  act(() => result.current.add([own, { slug: 'slides', name: '演示文稿' }]))
  const names = () => result.current.selected.map(({ name }) => name)
  await act(() => updateInCache('skill-packs', own.id, () => ({ name: '月报' })))
  expect(names()).toEqual(['月报', '演示文稿'])
  await act(() => removeFromCache('skill-packs', [own.id]))
  expect(names()).toEqual(['演示文稿'])
})
