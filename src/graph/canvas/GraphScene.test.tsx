/*
 * Tests the scene without a real canvas: gestures are calls with coordinates and times, and frames
 * go to a fake brush. The positions are private, so the tests tap a place and look at which mocked
 * callback was called with which star. As long as a test draws no frame, the layout doesn't move
 * the stars.
 */
import { expect, test, vi } from 'vitest'
import { gridLayoutByType } from './forces'
import { GraphScene, type GraphInput } from './GraphScene'

const stars = (...ids: string[]) =>
  gridLayoutByType(
    ids.map((id) => ({ id, name: id, type: id })),
    400,
    400,
  )

/** Three stars: a at (100, 100), b at (300, 100), c at (100, 300). */
function open(input: Partial<GraphInput> = {}) {
  const taps = { onNodeClick: vi.fn(), onNodeDoubleClick: vi.fn(), onCanvasClick: vi.fn() }
  const scene = new GraphScene()
  scene.resize(400, 400)
  const show = (more: Partial<GraphInput> = {}) =>
    scene.show({ nodes: stars('a', 'b', 'c'), edges: [], ...taps, ...input, ...more })
  show()
  // Two taps on the same star less than 300 ms apart are a double tap, so repeated taps need
  // different times in `at`.
  const tap = (x: number, y: number, at = 0) => {
    scene.pointerDown({ x, y }, at)
    scene.pointerUp({ x, y })
  }
  return { scene, show, tap, ...taps }
}

/**
 * Uses the methods in `own`. Every other property is a function that does nothing, or returns a
 * fake gradient if its name starts with `create`.
 */
const fakeBrush = (own: Partial<CanvasRenderingContext2D> = {}) =>
  new Proxy(own as CanvasRenderingContext2D, {
    get: (_, name) =>
      own[name as keyof typeof own] ??
      (() => (String(name).startsWith('create') ? { addColorStop: () => undefined } : undefined)),
    // Must return true, because in strict mode an assignment throws if the trap returns false.
    set: () => true,
  })

test('stars hidden by the filter can not be tapped', () => {
  const { tap, onNodeClick, onCanvasClick } = open({ filteredNodeIds: new Set(['b']) })
  tap(100, 100)
  expect([onNodeClick.mock.calls.length, onCanvasClick.mock.calls.length]).toEqual([0, 1])
  tap(300, 100)
  expect(onNodeClick.mock.calls[0]![0]).toMatchObject({ id: 'b' })
})

test('a drag or a pinch selects nothing, and a double tap opens a star', () => {
  const { scene, tap, onNodeClick, onNodeDoubleClick, onCanvasClick } = open()
  scene.pointerDown({ x: 100, y: 100 }, 0)
  // 30 pixels are more than the slack of 10, so the release isn't a tap.
  scene.pointerMove({ x: 130, y: 100 })
  scene.pointerUp({ x: 130, y: 100 })
  scene.pointerDown({ x: 300, y: 100 }, 400)
  scene.cancelPress()
  // A single call only measures the distance. The map isn't zoomed, so c is still at (100, 300)
  // for the taps below.
  scene.pinch({ x: 300, y: 100 }, { x: 200, y: 100 })
  scene.endPinch()
  scene.pointerUp({ x: 300, y: 100 })
  expect([onNodeClick, onCanvasClick, onNodeDoubleClick].map(({ mock }) => mock.calls.length)).toEqual([0, 0, 0])
  tap(100, 300, 1000)
  // 250 ms after the first tap, so this press calls `onNodeDoubleClick` and its release doesn't
  // add a click.
  tap(100, 300, 1250)
  expect([onNodeClick.mock.calls.length, onNodeDoubleClick.mock.calls.length]).toEqual([1, 1])
})

test('zooming with the wheel keeps the point under the pointer in place', () => {
  const { scene, tap, onNodeClick } = open()
  // Each turn zooms by 1.3, so the fifth reaches the limit of 3. The remaining 35 must not shift
  // the map either.
  for (let turn = 0; turn < 40; turn += 1) scene.wheel(-300, { x: 300, y: 100 })
  tap(300, 100)
  expect(onNodeClick.mock.calls[0]![0]).toMatchObject({ id: 'b' })
})

test('stars added later find a free place, and known stars show their new names', () => {
  const { scene, show, onNodeClick, tap } = open()
  const brush = fakeBrush()
  const settle = () => {
    // 2000 frames of 16 ms are 32 seconds, less than the 60 after which the layout is stopped.
    for (let frame = 0; frame < 2000; frame += 1) scene.draw(brush, {}, frame * 16, true)
  }
  settle()
  const [d, e] = stars('d', 'e')
  // The scene ignores the positions of d and e: d starts exactly in the middle and e 8 units from
  // it.
  show({ nodes: [...stars('a', 'b', 'c').map((star) => ({ ...star, name: `${star.id}!` })), d!, e!] })
  settle()
  const places = new Map<string, number>()
  for (let x = 0; x <= 400; x += 8)
    for (let y = 0; y <= 400; y += 8) {
      // The taps are at least 8 seconds apart, so none is a double tap.
      tap(x, y, (x * 400 + y) * 1000)
      // After a tap beside the stars this is still the previous star, so only the names matter,
      // not the numbers.
      const star = onNodeClick.mock.lastCall?.[0] as { id: string; name: string } | undefined
      if (star) places.set(star.name, (places.get(star.name) ?? 0) + 1)
    }
  expect([...places.keys()].sort()).toEqual(['a!', 'b!', 'c!', 'd', 'e'])
})

test('with reduced motion the rings around important stars do not flicker', () => {
  const { scene } = open({ nodes: stars('a').map((star) => ({ ...star, importance: 1 })) })
  const setLineDash = vi.fn()
  const brush = fakeBrush({ setLineDash })
  for (let frame = 0; frame < 3; frame += 1) scene.draw(brush, {}, frame * 16, true)
  // An empty dash array becomes an empty string and is dropped. One pattern per frame remains, and
  // all three must be equal.
  const dashes = setLineDash.mock.calls.map(([dash]) => String(dash)).filter(Boolean)
  expect(dashes).toHaveLength(3)
  expect(new Set(dashes).size).toBe(1)
})
