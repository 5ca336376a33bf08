/** Shows a signed-in user the outline of the chat before the app's code has loaded. */
import { CHAT_PAGE_SKELETON } from '@/ui/page/chatSkeleton'
import { attempt } from './readStored'

attempt(() => {
  if (location.pathname !== '/' || !localStorage.getItem('token')) return
  document.querySelector('.app-root')!.innerHTML = `
    <div class="flex h-full">
      <div data-surface="chrome" class="hidden w-(--sidebar-w) shrink-0 border-r tablet:block"></div>
      <div aria-busy="true" class="relative flex min-w-0 flex-1 flex-col">${CHAT_PAGE_SKELETON}</div>
    </div>`
})
