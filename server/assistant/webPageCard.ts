/*
 * Stores a small travel plan as a web page of the user and returns the card that leads to it. The
 * page goes through `createWebPage`, so the card refers to a record that exists, and its id and
 * creation time come from there.
 */
import { createWebPage } from '../resources/webPages.ts'
import type { CardMaker } from './newRecords.ts'

/**
 * The page carries its own styles and script and loads nothing else. Closing `li` tags may be left
 * out, as HTML parsers add them.
 */
const HTML = `<!doctype html>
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

/** A page that really opens, with a button that shows whether its scripts run. */
export const webPageCard: CardMaker = ({ world, turn }) => {
  const title = '清明回家的三天'
  const description = '**三天两晚**的行程，带父母体检报告和要买的东西'
  const { id, createdAt } = createWebPage(world, turn.userId, { title, description, html: HTML })
  // The page's id serves as its token too. The screenshot's address is left empty.
  return {
    event: 'webpage_created',
    card: { type: 'webpage', id, token: id, title, description, createdAt, screenshotUrl: '' },
  }
}
