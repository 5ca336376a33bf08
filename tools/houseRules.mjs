/**
 * This project's own lint rules. `floors` checks imports: the order of the layers, that only `app` loads pages, that
 * React's `lazy` isn't used directly, and that there are no index files. `writes` checks that each request that changes
 * data says whether it can be repeated.
 */
import { basename, dirname, parse, relative, resolve } from 'node:path'

const src = resolve(import.meta.dirname, '../src')
const lowerLayers = 'core localdata services sync ui auth shell companion media markdown previews chat'.split(' ') // above them the features, then app
const levelOf = (layer) => ({ app: 98, '..': 99 })[layer] ?? (lowerLayers.indexOf(layer) + 1 || 50)
/** The files that may use React's `lazy`, because they handle code that fails to load. */
const mayUseLazy = 'lazyWithFallback lazyPage MobileSidebar MessageBox'.split(' ')

const create = (context) => {
  const ownLayer = relative(src, context.filename).split('/')[0]
  const check = (node) => {
    const name = String(node.source?.value)
    const isLazy = name === 'react' && node.specifiers?.some(({ imported }) => imported?.name === 'lazy')
    if (isLazy && !mayUseLazy.includes(parse(context.filename).name))
      context.report({
        node,
        message: 'lazy() breaks the page when its code fails to load: use lazyWithFallback, lazySheet or lazyPage',
      })
    if (!/^(@\/|\.)/.test(name) || [node.importKind, node.exportKind].includes('type')) return
    const to = relative(src, resolve(dirname(context.filename), name.replace(/^@/, src)))
    const layer = to.split('/')[0]
    const message =
      levelOf(layer) > levelOf(ownLayer)
        ? `${ownLayer} must not import ${layer}`
        : ownLayer !== 'app' && /^[A-Z]\w*Page$/.test(basename(to))
          ? 'Only app loads pages'
          : /\Windex\.\w+$/.test(context.filename) && 'No index files'
    if (message) context.report({ node, message })
  }
  return { '[source]': check } // imports, re-exports, `import()`
}

const harmlessMembers = /^(get|GET|setToken|setGlobalErrorHandler|baseUrl)/
/** Inside a call of these functions, a write may use the API clients directly. */
const retryHelpers = 'writeOnce writeWithRetry retryUntilResponse sendToGroupOnce'.split(' ')

const createWrites = (context) => ({
  'MemberExpression[object.name=/^(apiClient|typedApiClient)$/]'(node) {
    if (!node.computed && harmlessMembers.test(node.property.name)) return
    for (let up = node.parent; up; up = up.parent) if (retryHelpers.includes(up.callee?.name)) return
    const message =
      'The response may get lost: say whether this write can be repeated, with sets, creates, queries or queued (core/http/writes.ts), or use writeOnce'
    context.report({ node, message })
  },
})

export default { meta: { name: 'house' }, rules: { floors: { create }, writes: { create: createWrites } } }
