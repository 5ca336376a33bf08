/**
 * Replaces the script of the map service, which needs a key and the internet. It has the few functions that the app
 * calls, and shows an empty ground that can be dragged and zoomed.
 */
;(() => {
  const TILE = 256
  const MIN_ZOOM = 3
  const MAX_ZOOM = 18

  const project = ([lng, lat], zoom) => {
    const side = TILE * 2 ** zoom
    const sine = Math.sin((lat * Math.PI) / 180)
    return [((lng + 180) / 360) * side, (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) * side]
  }
  const unproject = ([x, y], zoom) => {
    const side = TILE * 2 ** zoom
    return [(x / side) * 360 - 180, (Math.atan(Math.sinh(Math.PI * (1 - (2 * y) / side))) * 180) / Math.PI]
  }

  class StandInMap {
    constructor(container, { zoom, center }) {
      this.zoom = zoom
      this.center = center
      this.markers = new Set()
      this.lines = new Set()
      this.followers = new Set()
      this.ground = document.createElement('div')
      this.ground.style.cssText = `position:absolute;inset:0;overflow:hidden;touch-action:none;cursor:grab;user-select:none;
        background-image:linear-gradient(rgb(128 128 140/.16) 1px,transparent 1px),linear-gradient(90deg,rgb(128 128 140/.16) 1px,transparent 1px)`
      container.append(this.ground)
      this.sizes = new ResizeObserver(() => {
        this.draw()
        this.tellFollowers()
      })
      this.sizes.observe(this.ground)
      this.listen()
    }

    listen() {
      const { ground } = this
      const fingers = new Map()
      let moved = 0
      const middle = () => {
        const all = [...fingers.values()]
        const [x, y] = [0, 1].map((axis) => all.reduce((sum, at) => sum + at[axis], 0) / all.length)
        const spread = all.length > 1 ? Math.hypot(all[0][0] - all[1][0], all[0][1] - all[1][1]) : 0
        return { x, y, spread }
      }
      ground.addEventListener('pointerdown', (event) => {
        if (!fingers.size) moved = 0
        fingers.set(event.pointerId, [event.clientX, event.clientY])
      })
      window.addEventListener(
        'pointermove',
        (this.move = (event) => {
          if (!fingers.has(event.pointerId)) return
          const before = middle()
          fingers.set(event.pointerId, [event.clientX, event.clientY])
          const now = middle()
          moved += Math.hypot(now.x - before.x, now.y - before.y)
          this.moveBy(before.x - now.x, before.y - now.y)
          this.tellFollowers()
          if (before.spread && now.spread) this.zoomAt(Math.log2(now.spread / before.spread), now)
        }),
      )
      this.lift = ({ pointerId }) => fingers.delete(pointerId)
      window.addEventListener('pointerup', this.lift)
      window.addEventListener('pointercancel', this.lift)
      // A drag that ends over a marker is not a click on it.
      ground.addEventListener('click', (event) => moved > 6 && event.stopPropagation(), true)
      ground.addEventListener('wheel', (event) => {
        event.preventDefault()
        this.zoomAt(-event.deltaY / 400, { x: event.clientX, y: event.clientY })
      })
      ground.addEventListener('dblclick', ({ clientX: x, clientY: y }) => this.zoomAt(1, { x, y }))
    }

    tellFollowers() {
      this.followers.forEach((follow) => follow())
    }

    moveBy(x, y) {
      const [left, top] = project(this.center, this.zoom)
      this.center = unproject([left + x, top + y], this.zoom)
      this.draw()
    }

    /** Zooms, and keeps the place under the pointer where it is. */
    zoomAt(steps, { x, y }) {
      const box = this.ground.getBoundingClientRect()
      const offset = [x - box.left - box.width / 2, y - box.top - box.height / 2]
      this.moveBy(...offset)
      this.zoom = Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, this.zoom + steps))
      this.moveBy(-offset[0], -offset[1])
      this.tellFollowers()
    }

    draw() {
      const { width, height } = this.getSize()
      const [left, top] = project(this.center, this.zoom)
      const cell = TILE * 2 ** (this.zoom - Math.floor(this.zoom))
      this.ground.style.backgroundSize = `${cell}px ${cell}px`
      this.ground.style.backgroundPosition = `${(width / 2 - left) % cell}px ${(height / 2 - top) % cell}px`
      for (const { element, position } of this.markers) {
        const [x, y] = project(position, this.zoom)
        element.style.transform = `translate(-50%,-50%) translate(${x - left + width / 2}px,${y - top + height / 2}px)`
      }
      for (const { shape, path } of this.lines) {
        const corners = path.map((position) => {
          const [x, y] = project(position, this.zoom)
          return `${x - left + width / 2},${y - top + height / 2}`
        })
        shape.setAttribute('points', corners.join(' '))
      }
    }

    getSize() {
      return { width: this.ground.clientWidth, height: this.ground.clientHeight }
    }
    setZoomAndCenter(zoom, center) {
      this.zoom = zoom
      this.center = center
      this.draw()
      this.tellFollowers()
    }
    add(overlays) {
      for (const overlay of [overlays].flat()) {
        ;(overlay instanceof Polyline ? this.lines : this.markers).add(overlay)
        this.ground.append(overlay.element)
      }
      this.draw()
    }
    remove(overlays) {
      for (const overlay of [overlays].flat())
        if (this.markers.delete(overlay) || this.lines.delete(overlay)) overlay.element.remove()
    }
    /** Shows all lines in full. `avoid` is the free space at the top, bottom, left and right. */
    setFitView(lines, _immediately, avoid = [0, 0, 0, 0]) {
      const { width, height } = this.getSize()
      const corners = lines.flatMap(({ path }) => path.map((position) => project(position, 0)))
      const [xs, ys] = [0, 1].map((axis) => corners.map((corner) => corner[axis]))
      const edges = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)]
      const room = Math.min(
        (width - avoid[2] - avoid[3]) / (edges[1] - edges[0]),
        (height - avoid[0] - avoid[1]) / (edges[3] - edges[2]),
      )
      const zoom = Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, Math.log2(room)))
      this.setZoomAndCenter(zoom, unproject([(edges[0] + edges[1]) / 2, (edges[2] + edges[3]) / 2], 0))
    }
    destroy() {
      this.sizes.disconnect()
      window.removeEventListener('pointermove', this.move)
      window.removeEventListener('pointerup', this.lift)
      window.removeEventListener('pointercancel', this.lift)
      this.ground.remove()
    }
  }

  class Marker {
    constructor({ position, content = '' }) {
      this.position = position
      this.element = document.createElement('div')
      this.element.style.cssText = 'position:absolute;left:0;top:0'
      this.setContent(content)
    }
    getPosition() {
      return { lng: this.position[0], lat: this.position[1] }
    }
    setContent(html) {
      this.element.innerHTML = html
    }
    on(event, listener) {
      this.element.addEventListener(event, () => listener())
    }
  }

  class Polyline {
    constructor({ path, strokeColor, strokeWeight, strokeOpacity }) {
      this.path = path
      this.element = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
      this.element.style.cssText = 'position:absolute;inset:0;width:100%;height:100%;pointer-events:none'
      this.shape = document.createElementNS('http://www.w3.org/2000/svg', 'polyline')
      const look = { fill: 'none', stroke: strokeColor, 'stroke-width': strokeWeight, 'stroke-opacity': strokeOpacity }
      for (const [name, value] of Object.entries({ ...look, 'stroke-linejoin': 'round', 'stroke-linecap': 'round' }))
        this.shape.setAttribute(name, value)
      this.element.append(this.shape)
    }
    getPath() {
      return this.path
    }
  }

  class MarkerCluster {
    constructor(map, points, options) {
      Object.assign(this, { map, points, options, groups: [] })
      this.follow = () => {
        if (this.zoom !== map.zoom) this.group()
        this.draw()
      }
      map.followers.add(this.follow)
      this.follow()
    }
    group() {
      const { map, points, options } = this
      const groups = []
      for (const point of points) {
        const at = project(point.lnglat, map.zoom)
        const near = groups.find((group) => Math.hypot(group.at[0] - at[0], group.at[1] - at[1]) < options.gridSize)
        if (near) near.items.push(point)
        else groups.push({ at, items: [point] })
      }
      this.clear()
      this.zoom = map.zoom
      this.groups = groups.map(({ items }) => ({
        items,
        position: [0, 1].map((axis) => items.reduce((sum, { lnglat }) => sum + lnglat[axis], 0) / items.length),
      }))
    }
    /**
     * Only adds the markers that are in view or up to half a window away. Thousands of them would freeze the page for
     * seconds.
     */
    draw() {
      const { map, options } = this
      const { width, height } = map.getSize()
      const [left, top] = project(map.center, map.zoom)
      const [added, removed] = [[], []]
      for (const group of this.groups) {
        const { items, position } = group
        const [x, y] = project(position, map.zoom)
        const isNear = Math.abs(x - left) < width && Math.abs(y - top) < height
        if (isNear === Boolean(group.marker)) continue
        if (!isNear) {
          removed.push(group.marker)
          group.marker = undefined
          continue
        }
        const marker = new Marker({ position })
        const drawn = { marker, count: items.length }
        if (items.length > 1) options.renderClusterMarker({ ...drawn, clusterData: items })
        else options.renderMarker({ ...drawn, data: items })
        group.marker = marker
        added.push(marker)
      }
      map.remove(removed)
      if (added.length) map.add(added)
    }
    clear() {
      this.map.remove(this.groups.flatMap(({ marker }) => marker ?? []))
      this.groups = []
    }
    setMap() {
      this.map.followers.delete(this.follow)
      this.clear()
    }
  }

  /** Finds nothing. The app asks the server first, and the map only for what the server has not found. */
  class Geocoder {
    getAddress(_position, done) {
      done('no_data', {})
    }
  }
  class PlaceSearch {
    searchNearBy(_words, _center, _radius, done) {
      done('no_data', {})
    }
  }

  window.AMap = { Map: StandInMap, Marker, MarkerCluster, Polyline, Geocoder, PlaceSearch }
})()
