// node scripts/videos.js: makes the sandbox's tutorial videos from the manual's pictures. Needs ffmpeg.
import { spawnSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { stop } from './setup.js'

const VIDEOS = [
  { name: 'first-strategy', pictures: ['ch05-02', 'ch05-04', 'ch05-08', 'ch05-09'] },
  { name: 'strategy-cards', pictures: ['ch05-01', 'ch05-03', 'ch05-04', 'ch05-05'] },
  { name: 'own-strategy', pictures: ['ch09-01', 'ch09-02', 'ch09-03'], wide: true },
]
const FOLDER = 'sandbox/pictures/videos'
const SECONDS = 3
const TURN = 0.5
const PAGE = '0x0f1115'

mkdirSync(FOLDER, { recursive: true })
for (const language of ['zh', 'en']) {
  for (const video of VIDEOS) {
    const inputs = video.pictures.flatMap((name) => ['-i', `public/tutorial/${language}/${name}.webp`])
    const file = `${FOLDER}/${video.name}-${language}`
    const scene = (video.wide ? sideBySide : oneByOne)(video.pictures.length)
    const size = '-c:v libx264 -preset veryslow -crf 30 -pix_fmt yuv420p -r 20 -movflags +faststart'
    run([...inputs, '-filter_complex', scene, '-map', '[film]', ...size.split(' '), `${file}.mp4`])
    const poster = String(video.wide ? SECONDS * video.pictures.length : 1)
    run(['-ss', poster, '-i', `${file}.mp4`, '-frames:v', '1', '-quality', '60', `${file}.webp`])
  }
}

/** Upright: each screen makes place for the next. */
function oneByOne(count) {
  const screens = Array.from({ length: count }, (_, i) => {
    const still = `loop=-1:1,fps=20,trim=duration=${SECONDS + TURN},setpts=PTS-STARTPTS`
    return `[${i}]scale=-2:920,pad=540:960:-1:-1:${PAGE},format=yuv420p,${still}[s${i}]`
  })
  const turns = Array.from({ length: count - 1 }, (_, i) => {
    const [from, to] = [i ? `[t${i}]` : '[s0]', i === count - 2 ? '[film]' : `[t${i + 1}]`]
    return `${from}[s${i + 1}]xfade=slideleft:duration=${TURN}:offset=${SECONDS * (i + 1)}${to}`
  })
  return [...screens, ...turns].join(';')
}

/** Across: the screens appear one beside the other. */
function sideBySide(count) {
  const length = SECONDS * (count + 1)
  const screens = Array.from({ length: count }, (_, i) => {
    const appears = i ? `,fade=in:st=${SECONDS * i}:d=${TURN}:color=${PAGE}` : ''
    const still = `loop=-1:1,fps=20,trim=duration=${length},setpts=PTS-STARTPTS`
    return `[${i}]scale=-2:500,pad=320:540:-1:-1:${PAGE},format=yuv420p,${still}${appears}[s${i}]`
  })
  return `${screens.join(';')};${screens.map((_, i) => `[s${i}]`).join('')}hstack=${count}[film]`
}

function run(args) {
  const { status, error } = spawnSync('ffmpeg', ['-loglevel', 'error', '-y', ...args], { stdio: 'inherit' })
  if (error) stop('Install ffmpeg first.')
  if (status !== 0) stop('ffmpeg says above why there is no video.')
}
