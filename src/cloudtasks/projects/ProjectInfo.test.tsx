import { render, screen } from '@testing-library/react'
import { ProjectInfo } from './ProjectInfo'

const project = { id: 'a', name: '首页改版', createdAt: '', taskCount: 0, activeTaskCount: 0 }

test.each([
  ['https://github.com/lan/xi.git', 'https://github.com/lan/xi.git'],
  ['javascript:alert(document.cookie)', undefined],
  ['git@github.com:lan/xi', undefined],
])('the repository %s is a link only if it has a web address', (repoUrl, href) => {
  render(<ProjectInfo project={{ ...project, repoUrl }} />)
  expect(screen.queryByRole('link')?.getAttribute('href')).toBe(href)
  expect(screen.getByText('代码仓库')).toBeTruthy()
})
