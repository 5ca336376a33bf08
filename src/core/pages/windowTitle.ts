import { ALL_NAV_LEAVES } from './navTree'
import { pageTitle } from './pageTitles'
import { findPrimaryTab } from './primaryTabs'
import { normalizeRoutePath } from './routePath'

const APP_TITLE = '岚汐记 - 随手一记，成长有迹'

/** Titles of pages that no menu or list contains. */
const OTHER_TITLES: Partial<Record<string, string>> = {
  '/login': '登录',
  '/bind-phone': '绑定手机号',
  '/agreement': '用户协议',
  '/privacy': '隐私政策',
  '/share/message': '分享的消息',
  '/workout/share': '分享的训练',
}

/**
 * The title of a page for the browser's tab, history and bookmarks. The page name comes first, because narrow tabs cut
 * off the end.
 */
export function windowTitle(path: string, query = ''): string {
  const route = normalizeRoutePath(path)
  if (route === '/') return APP_TITLE
  const segment = `${route}?seg=${new URLSearchParams(query).get('seg')}`
  const name =
    ALL_NAV_LEAVES.find(({ href }) => href === segment)?.label ??
    findPrimaryTab(route)?.label ??
    OTHER_TITLES[route] ??
    pageTitle(route)
  return name === '岚汐记' ? APP_TITLE : `${name} - 岚汐记`
}

let pageTitleText: string | undefined
let override: string | undefined

function show(): void {
  const title = override ?? pageTitleText
  if (title !== undefined && document.title !== title) document.title = title
}

export function setWindowTitle(title: string): void {
  pageTitleText = title
  show()
}

/**
 * Shows a text instead of the page title, for example a countdown that runs on every page. Without `text` the page
 * title is shown again.
 */
export function overrideWindowTitle(text?: string): void {
  pageTitleText ??= document.title
  override = text
  show()
}
