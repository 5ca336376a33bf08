/*
 * Lays out a digest as a header and up to three numbered sections: the pick, the articles and the
 * reasons. `DigestIssue` first collects the sections that have content and then numbers them, so
 * gaps never show. `BookPart`, `Readings` and `Themes` fill the bodies, and their outside links go
 * through `useOpenExternalLink`.
 */
import { ArrowUpRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { useToday } from '@/core/activity/useToday'
import { formatDateKeyLabel } from '@/core/text/dateTexts'
import { twoDigits } from '@/core/text/twoDigits'
import { MarkdownRenderer } from '@/markdown/MarkdownRenderer'
import {
  isAppRecommendation,
  stripTitleQuotes,
  type DailyDigest,
  type DigestArticle,
  type DigestBook,
} from '@/services/DailyDigestApi'
import { useOpenExternalLink } from '@/shell/navigation/useOpenExternalLink'
import { useMarkdownThemeStore } from '@/shell/theme/markdownTheme'
import { Surface } from '@/ui/overlays/Surface'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { cleanExcerpt } from './cleanExcerpt'

/**
 * Themes beyond this number are dropped without a hint: of ten, the last two are not shown.
 */
const MAX_THEMES = 8
/** In wide windows, numbers and headings are in a column on the left. */
const COLUMNS = 'desktop:grid desktop:grid-cols-[10rem_minmax(0,34rem)] desktop:gap-x-8'

/** The content of a day's digest. */
export function DigestIssue({ digest }: { digest: DailyDigest }) {
  // The defaults replace only undefined. A null list would still fail at `.length` below.
  const { date, intro, readMinutes, book, articles = [], themes = [] } = digest
  const today = useToday()
  // With any theme other than `default`, the article leaves out the digest's own class.
  const hasOwnStyle = useMarkdownThemeStore(({ mdTheme }) => mdTheme !== 'default')
  // A part without content becomes a falsy value and is filtered out before numbering. Without a
  // pick, the articles are 01 and the themes 02. The order in this list is the order on the page.
  const parts = [
    book && { ...bookHead(book), body: <BookPart book={book} /> },
    articles.length > 0 && {
      overline: 'Reading · 延伸阅读',
      title: '相关资讯',
      body: <Readings articles={articles} />,
    },
    themes.length > 0 && { overline: 'Why · 推荐依据', title: '为什么是这些', body: <Themes themes={themes} /> },
  ].filter((part) => !!part)
  // The zero in front of the number is fixed text, which works because there are at most three
  // parts. The titles serve as keys, so they must differ from each other.
  return (
    <article className={hasOwnStyle ? undefined : 'md-theme-digest'}>
      <header className={COLUMNS}>
        <p className="text-2xs text-muted-foreground desktop:pt-2">Daily Pick · 每日精选</p>
        <div>
          <p className="mt-2 text-xs text-muted-foreground tabular-nums">
            {formatDateKeyLabel(date, today)}
            {readMinutes ? ` · 约 ${readMinutes} 分钟读完` : ''}
          </p>
          <h1 className="mt-1 font-serif text-2xl leading-9 font-semibold text-balance wrap-anywhere break-keep tablet:text-3xl tablet:leading-11">
            {intro || '今天的碎片阅读时间 🍃'}
          </h1>
        </div>
      </header>
      {parts.map(({ overline, title, body }, at) => (
        <section key={title} className={`mt-6 border-t border-border pt-6 desktop:mt-8 desktop:pt-8 ${COLUMNS}`}>
          <header className="mb-4 flex items-end gap-3 desktop:block">
            <span className="font-serif text-2xl leading-9 text-muted-foreground tabular-nums">0{at + 1}</span>
            <div className="desktop:mt-2">
              <p className="text-2xs text-muted-foreground">{overline}</p>
              <h2 className="text-lg font-semibold desktop:text-base">{title}</h2>
            </div>
          </header>
          <div>{body}</div>
        </section>
      ))}
    </article>
  )
}

/**
 * Uses the same test as `BookPart`, so that the heading and the marks around the title agree on
 * whether the pick is an app.
 */
const bookHead = (book: DigestBook) =>
  isAppRecommendation(book)
    ? { overline: 'App · 今日一荐', title: '为你挑了一个 App' }
    : { overline: 'Book · 今日一书', title: '为你挑了一本书' }

/**
 * A real link with an `href`, so the browser's own link functions, such as copying the address,
 * still work.
 */
function OutLink({ url, children }: { url: string; children: ReactNode }) {
  const open = useOpenExternalLink()
  return (
    <a
      href={url}
      className="mt-3 inline-flex items-center gap-1 text-sm text-primary"
      onClick={(event) => {
        // Without this, the browser would also follow the `href`, in addition to the call below.
        event.preventDefault()
        open(url)
      }}
    >
      {children}
      <ArrowUpRight size={14} aria-hidden />
    </a>
  )
}

function BookPart({ book }: { book: DigestBook }) {
  const isApp = isAppRecommendation(book)
  const title = stripTitleQuotes(book.bookTitle)
  // The cleaned text decides whether the box appears. If nothing is left of the excerpt, the box
  // goes, and with it the line for `source`; the link to `sourceUrl` is outside the box and stays.
  const excerpt = cleanExcerpt(book.excerpt)
  return (
    <>
      <p className="-ml-[0.5em] font-serif text-xl leading-7.5 font-semibold text-balance">
        {isApp ? `「${title}」` : `《${title}》`}
      </p>
      {book.author && <p className="text-sm text-muted-foreground">—— {book.author}</p>}
      {book.reason && <MarkdownRenderer content={book.reason} linkMode="internal" className="mt-3 mb-4" />}
      {excerpt && (
        <Surface className="rounded-card p-4">
          <p className="text-2xs text-muted-foreground">{isApp ? '简介 · About' : '摘录 · Excerpt'}</p>
          <blockquote className="my-1 font-serif text-[1.0625rem] leading-reading text-pretty whitespace-pre-line">
            {excerpt}
          </blockquote>
          {book.source && <p className="text-xs text-muted-foreground">—— {book.source}</p>}
        </Surface>
      )}
      {book.sourceUrl && <OutLink url={book.sourceUrl}>查看出处</OutLink>}
    </>
  )
}

/**
 * The position is part of the key because two articles may have the same address. Numbers start at
 * one, so the article at index 0 gets `twoDigits(1)`.
 */
const Readings = ({ articles }: { articles: readonly DigestArticle[] }) => (
  <div className="grid gap-5">
    {articles.map((article, at) => (
      <Reading key={article.url + at} article={article} number={twoDigits(at + 1)} />
    ))}
  </div>
)

/**
 * The title and the link at the end open the same address. A missing source is filtered out
 * together with its separator, and a summary of blanks only is not rendered.
 */
function Reading({ article, number }: { article: DigestArticle; number: string }) {
  const { title, url, source, summary, comment } = article
  const open = useOpenExternalLink()
  return (
    <section className="border-t border-border pt-5 first:border-0 first:pt-0">
      <p className="text-xs text-muted-foreground tabular-nums">{[number, source].filter(Boolean).join('　')}</p>
      <h3 className="mt-0.5 mb-1 font-semibold text-pretty">
        <button type="button" className="text-left hover:text-primary" onClick={() => open(url)}>
          {title}
        </button>
      </h3>
      {summary?.trim() && (
        <MarkdownRenderer content={summary} linkMode="internal" className="text-sm text-muted-foreground" />
      )}
      {comment && (
        <p className="mt-2 flex gap-2 text-sm">
          <StatusBadge tone="soft">小评</StatusBadge>
          {comment}
        </p>
      )}
      <OutLink url={url}>阅读原文</OutLink>
    </section>
  )
}

/**
 * The keyword is the key of its row, so it should occur only once among the themes shown.
 */
const Themes = ({ themes }: { themes: NonNullable<DailyDigest['themes']> }) => (
  <ul className="grid gap-2 text-sm">
    {themes.slice(0, MAX_THEMES).map(({ keyword, evidence }) => (
      <li key={keyword}>
        <b className="font-semibold">{keyword}</b>
        {evidence && <span className="text-muted-foreground"> · {evidence}</span>}
      </li>
    ))}
  </ul>
)
