const SIGNAL = '<path d="M18 12 46 40M20 24a18 18 0 0 1 24 0M25 30a10 10 0 0 1 14 0"/><circle cx="32" cy="37" r="1.5"/>'
const FRAME =
  '<rect x="16" y="12" width="32" height="26" rx="3"/><path d="m18 35 9-9 7 7 4-4 8 7"/><circle cx="39" cy="20" r="2.5"/>'

const placeholder = (
  offline: boolean,
): string => `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="480" viewBox="0 0 64 64">
<rect width="64" height="64" fill="#000"/><g fill="none" stroke="#8b8b96" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round">${offline ? SIGNAL : FRAME}</g>
<g text-anchor="middle" font-family="system-ui, 'PingFang SC', sans-serif"><text x="32" y="48" font-size="4.6" fill="#c9c9d1">${offline ? '离线未缓存' : '图片无法加载'}</text>
<text x="32" y="54" font-size="3.4" fill="#8b8b96">${offline ? '联网后会自动加载' : '请稍后重试'}</text></g></svg>`

/** An SVG with an error message, as a data URL for the `src` of an image that can't be shown. */
export const imageErrorNotice = (offline: boolean): string =>
  `data:image/svg+xml;charset=utf-8,${encodeURIComponent(placeholder(offline))}`
