import type { Plugin, Rolldown } from 'vite'

const HOME = 'src/home/HomePage.tsx'
const LOGIN = 'src/auth/login/LoginPage.tsx'
const MESSAGES = 'src/chat/screen/messages/ConversationMessages.tsx'

/**
 * Loads the code of the first page early. Otherwise the browser would request it only after the app's main script has
 * run. On the home page, the code of the chat is loaded next, while the page is being rendered.
 */
export const preloadFirstPage = (): Plugin => ({
  name: 'preload-first-page',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(_, { bundle = {} }) {
      const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
      const filesOf = (page: string): string[] => {
        const needed = new Set(chunks.filter(({ moduleIds }) => moduleIds.some((id) => id.endsWith(page))))
        for (const { imports } of needed)
          chunks
            .filter((chunk) => !chunk.isEntry && imports.includes(chunk.fileName))
            .forEach((chunk) => needed.add(chunk))
        return [...needed].map(({ fileName }) => `/${fileName}`)
      }
      const home = filesOf(HOME)
      const messages = filesOf(MESSAGES).filter((file) => !home.includes(file))
      const children = `(${preload})(${[home, filesOf(LOGIN), messages].map((files) => JSON.stringify(files)).join()})`
      return [{ tag: 'script', children, injectTo: 'head' }]
    },
  },
})

/** The build doesn't convert this script for old browsers, so it must use only syntax that they know. */
const preload = `function(home,login,messages){try{
var path=location.pathname,isHome=localStorage.token&&path==='/',left=home.length;
function ask(file){
var link=document.createElement('link');
link.rel='modulepreload';
link.href=file;
link.onload=function(){if(isHome&&!--left)messages.forEach(ask)};
document.head.append(link)}
(isHome?home:!localStorage.token&&(path==='/'||path==='/login')?login:[]).forEach(ask)
}catch(e){}}`
