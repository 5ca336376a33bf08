import type { Plugin, Rolldown } from 'vite'

const HOME = 'src/home/HomePage.tsx'
const LOGIN = 'src/auth/login/LoginPage.tsx'

/** The code of the page that will show first comes together with the app's own, not after it. */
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
      const children = `(${preload})(${JSON.stringify(filesOf(HOME))},${JSON.stringify(filesOf(LOGIN))})`
      return [{ tag: 'script', children, injectTo: 'head' }]
    },
  },
})

/** Runs in the page itself, in old browsers too. */
const preload = `function(home,login){try{
var path=location.pathname;
(localStorage.token?path==='/'?home:[]:path==='/'||path==='/login'?login:[]).forEach(function(file){
var link=document.createElement('link');
link.rel='modulepreload';
link.href=file;
document.head.append(link)})}catch(e){}}`
