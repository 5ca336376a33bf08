import { fireEvent } from '@testing-library/react'
import { refuseDroppedFiles } from './refuseDroppedFiles'

test('files are refused where nothing accepts them, as the browser would open them in place of the app', () => {
  refuseDroppedFiles()
  const isRefused = (place: Element, type = 'Files') =>
    !fireEvent.dragOver(place, { dataTransfer: { types: [type] } as unknown as DataTransfer })
  document.body.innerHTML = '<p>页面</p><div contenteditable="true">日记</div>'
  const [page, editor] = document.body.children as unknown as [Element, Element]
  expect([isRefused(page), isRefused(page, 'text/plain'), isRefused(editor)]).toEqual([true, false, false])
})
