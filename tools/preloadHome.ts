import type { Plugin, Rolldown } from 'vite'

const HOME = 'src/home/HomePage.tsx'

/** For whom the home page will show, its code comes together with the app's own, not after it. */
export const preloadHome = (): Plugin => ({
  name: 'preload-home',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(_, { bundle = {} }) {
      const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
      const needed = new Set(chunks.filter(({ facadeModuleId }) => facadeModuleId?.endsWith(HOME)))
      for (const { imports } of needed)
        chunks
          .filter((chunk) => !chunk.isEntry && imports.includes(chunk.fileName))
          .forEach((chunk) => needed.add(chunk))
      const files = JSON.stringify([...needed].map(({ fileName }) => `/${fileName}`))
      const children = `try{if(location.pathname==='/'&&localStorage.token)${files}.forEach(function(f){var l=document.createElement('link');l.rel='modulepreload';l.href=f;document.head.append(l)})}catch(e){}`
      return [{ tag: 'script', children, injectTo: 'head' }]
    },
  },
})
