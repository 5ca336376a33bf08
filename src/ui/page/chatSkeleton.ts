/**
 * The skeleton of a chat page as plain HTML. The page shows it before the app's code is loaded, and the app then
 * renders the same markup until the messages are there, so the user sees one steady skeleton.
 */

const block = (classes: string) => `<div data-slot="skeleton" class="animate-breathe bg-fill ${classes}"></div>`

const ROWS = [
  ['w-3/4', 'w-1/2'],
  ['w-full', 'w-2/3'],
  ['w-5/6', 'w-1/3'],
]

export const MESSAGES_SKELETON = ROWS.map(
  (widths) => `
    <div class="flex gap-3">
      ${block('size-8 shrink-0 rounded-full')}
      <div data-surface="content" class="flex grow flex-col gap-2 rounded-bubble p-3.5">
        ${widths.map((width) => block(`h-4 rounded-md ${width}`)).join('')}
      </div>
    </div>`,
).join('')

export const MESSAGES_SKELETON_CLASS = 'flex flex-col gap-section'

/** Header, messages and composer have the same positions as on the real page. */
export const CHAT_PAGE_SKELETON = `
  <div class="h-[calc(var(--header-height)+var(--safe-area-top))] shrink-0 border-b pt-safe-top tablet:border-transparent">
    <div class="mx-auto flex h-full max-w-page items-center gap-3 px-gutter max-tablet:justify-between">
      ${block('size-8 rounded-full tablet:rounded-md')}
      ${block('h-4 w-24 rounded-md')}
      ${block('size-8 rounded-full tablet:hidden')}
    </div>
  </div>
  <div class="mx-auto min-h-0 w-full max-w-page grow overflow-hidden px-gutter pt-3 tablet:pt-6">
    <div class="${MESSAGES_SKELETON_CLASS}">${MESSAGES_SKELETON}</div>
  </div>
  <div class="absolute inset-x-0 bottom-(--mobile-tabbar-height) mx-auto max-w-page px-gutter pb-2 tablet:pb-5">
    ${block('h-12 rounded-3xl')}
  </div>`
