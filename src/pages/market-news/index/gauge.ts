/** A curve of five colours from fear on the left to greed on the right, with a knob at the value. */
const GAUGE = { x: 120, y: 108, radius: 76 }

/** In degrees, counted from the right and upwards. */
const START = 160
const END = 20
const GAP = 14
const COLORS = ['#f04452', '#f18a00', '#f5d547', '#85d600', '#23c98b']
const SPAN = (START - END - GAP * (COLORS.length - 1)) / COLORS.length

function pointAt(degrees: number) {
  const angle = (degrees * Math.PI) / 180
  return { x: GAUGE.x + GAUGE.radius * Math.cos(angle), y: GAUGE.y - GAUGE.radius * Math.sin(angle) }
}

const written = ({ x, y }: { x: number; y: number }) => `${x.toFixed(2)} ${y.toFixed(2)}`

export const SEGMENTS = COLORS.map((color, index) => {
  const start = START - index * (SPAN + GAP)
  const { radius } = GAUGE
  return {
    color,
    path: `M${written(pointAt(start))}A${radius} ${radius} 0 0 1 ${written(pointAt(start - SPAN))}`,
  }
})

export const knobAt = (value: number) =>
  pointAt(START - ((START - END) * Math.min(100, Math.max(0, value))) / 100)
