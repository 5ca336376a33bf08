import { randomUUID } from 'node:crypto'
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { keyOf, mediaOf } from '../media.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { createWebPage } from '../resources/webPages.ts'
import { drawPicture } from './drawPicture.ts'
import type { CardMaker } from './Scene.ts'

const TRIP = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>清明回家的三天</title>
<style>
body { margin: 0; font: 16px/1.7 sans-serif; color: #23272b; background: #f6f5f1 }
header { padding: 4rem 1rem; text-align: center; background: linear-gradient(#8d96a3, #e8c9b0) }
h1 { margin: 0; font: 600 2rem/1.3 serif }
main { max-width: 28rem; margin: auto; padding: 1rem }
h2 { margin: 2rem 0 .5rem; font: 600 1.25rem serif }
li { display: flex; gap: 1.25rem; padding: .5rem 0; border-top: 1px solid #ddd9ce }
ul { margin: 0; padding: 0 } time { color: #6c6f72 } button { font: inherit }
</style>
<header><h1>清明回家的三天</h1>4月4日 - 4月6日</header>
<main>
<h2>4月4日</h2><ul><li><time>09:12</time>高铁出发，靠窗<li><time>11:40</time>爸爸在南站接<li><time>18:00</time>家里吃饭，带上茉莉茶</ul>
<h2>4月5日</h2><ul><li><time>07:30</time>上山，穿防滑的鞋<li><time>15:00</time>陪爸爸看体检报告</ul>
<p><button onclick="this.textContent = '都带上了'">充电器、体检报告、两本书</button>
</main>`

/** The latest photo, or a new picture if there is none. Generated pages refer to pictures by their storage key. */
function ownPicture({ world, turn }: ReplyWriter): string {
  const photo = mediaOf(world)
    .all(turn.userId)
    .filter((media) => media.type === 'image' && isNotDeleted(media))
    .at(-1)
  if (photo) return `oss://${keyOf(photo.id)}`
  const [id, bytes] = [randomUUID(), drawPicture()]
  const fields = { type: 'image', filename: '海边.png', mimeType: 'image/png', size: bytes.length }
  mediaOf(world).insert(turn.userId, { id, ...fields, width: 480, height: 320 })
  void world.files.write(id, bytes)
  return `oss://${keyOf(id)}`
}

const DAYS = ['到家', '上山', '返程']

/** A page with a table of contents, long sections, and a link to another site. */
const linksPage = (writer: ReplyWriter): string => `<!doctype html>
<html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>三天的行程</title>
<style>body { margin: 0 auto; max-width: 32rem; padding: 1rem; font: 16px/1.8 sans-serif } section { min-height: 110vh } img { width: 100% }</style>
<h1>三天的行程</h1>
<img src="${ownPicture(writer)}" alt="海边">
<nav>${DAYS.map((day, index) => `<p><a href="#day-${index + 1}">第 ${index + 1} 天：${day}</a>`).join('')}<p><a href="https://example.com/">别处的网站</a></nav>
${DAYS.map((day, index) => `<section id="day-${index + 1}"><h2>第 ${index + 1} 天：${day}</h2>慢慢走，不赶时间。</section>`).join('\n')}
</html>`

/** A page that draws itself by a script, and tries what a page must not be able to do. */
const SCRIPT = `<!doctype html>
<html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>会自己画的页面</title>
<script>
var results = []
function greet() { alert('你好') }
function leave(from) { from.location.href = 'https://example.com/' }
function attempt(name, action) { try { results.push(name + '：' + (action() ? '能' : '不能')) } catch (_) { results.push(name + '：不能') } }
attempt('读取登录', function () { return localStorage.getItem('token') || true })
attempt('读取外面的页面', function () { return parent.document.body && top.document.title })
attempt('打开窗口', function () { return window.open('https://example.com/') })
document.write('<style>body { font: 16px/1.8 sans-serif; padding: 1rem } button { display: block; margin: .75rem 0; font: inherit }</style>')
document.write('<h1>由脚本画出</h1><ul>' + results.map(function (line) { return '<li>' + line }).join('') + '</ul>')
document.write('<button onclick="greet()">问好</button><button onclick="leave(window)">去别处</button>')
document.write('<button onclick="leave(top)">带走整个窗口</button>')
document.write('<a href="#end">到最后</a><div style="height: 150vh"></div><p id="end">最后一行</p>')
</script></html>`

const largePage = () =>
  TRIP.replace('</main>', `<h2>全部记录</h2>${'<p>四月的风，从江面上吹过来。</p>'.repeat(70_000)}</main>`)

const pageCard =
  (title: string, description: string, draw: (writer: ReplyWriter) => string): CardMaker =>
  (writer) => {
    const page = { title, description, html: draw(writer) }
    const { userId } = writer.turn
    const { id, createdAt } = createWebPage(writer.world, userId, page)
    return { card: { type: 'webpage', id, token: id, title, description, createdAt, screenshotUrl: '' } }
  }

/**
 * Example cards with web pages that users can open. They show what such a page may do, such as run scripts, and what
 * the app must prevent, such as reading the user's login.
 */
export const WEB_PAGE_CARDS: Readonly<Record<string, CardMaker>> = {
  webpage: pageCard('清明回家的三天', '**三天两晚**的行程，带父母体检报告和要买的东西', () => TRIP),
  'webpage-links': pageCard('三天的行程', '带目录的长页面', linksPage),
  'webpage-script': pageCard('会自己画的页面', '由脚本画出，还会试着离开', () => SCRIPT),
  'webpage-large': pageCard('很大的页面', '超过 1.5MB，不留离线副本', largePage),
}
