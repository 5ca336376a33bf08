import { ORB_PRESETS, orbOptions, type OrbState } from './orbPresets'
import { finishScene, ORB_MODES } from './orbScenes'

test.each(Object.keys(ORB_PRESETS) as OrbState[])('%s stays within its square at any time', (state) => {
  const side = 216
  const options = orbOptions(state, 2.2)
  for (let time = 0; time < 60; time += 0.37) {
    const { dots } = finishScene(ORB_MODES[ORB_PRESETS[state].mode](side, time, options), options.rMin!)
    const farthest = Math.max(...dots.map(({ x, y }) => Math.hypot(x - side / 2, y - side / 2)))
    expect(farthest).toBeLessThan(side / 2)
    expect(farthest).toBeGreaterThan(side / 4)
    expect(Math.min(...dots.map(({ r }) => r))).toBeGreaterThanOrEqual(0.3)
  }
})
