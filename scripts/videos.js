// node scripts/videos.js: makes the sandbox's tutorial videos from the manual's pictures. Needs ffmpeg.
import { spawnSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { stop } from './setup.js'

/**
 * Every entry needs at least two pictures, because only the last turn between two screens writes
 * the `[film]` that ffmpeg maps.
 */
const VIDEOS = [
  { name: 'first-strategy', pictures: ['ch05-02', 'ch05-04', 'ch05-08', 'ch05-09'] },
  { name: 'strategy-cards', pictures: ['ch05-01', 'ch05-03', 'ch05-04', 'ch05-05'] },
  { name: 'own-strategy', pictures: ['ch09-01', 'ch09-02', 'ch09-03'], wide: true },
]
const FOLDER = 'sandbox/pictures/videos'
const SECONDS = 3
const TURN = 0.5
const RATE = 20

mkdirSync(FOLDER, { recursive: true })
for (const language of ['zh', 'en']) {
  for (const video of VIDEOS) {
    const inputs = video.pictures.flatMap((name) => ['-i', `public/tutorial/${language}/${name}.webp`])
    const file = `${FOLDER}/${video.name}-${language}`
    const scene = turnOver(video.pictures.length, video.wide ? acrossScreen : wholeScreen)
    // Splitting at spaces makes the arguments, so no value in here may contain one. `+faststart`
    // puts the index first, so that playback can start before the whole file has loaded.
    const film = `-c:v libx264 -preset veryslow -crf 30 -pix_fmt yuv420p -r ${RATE} -movflags +faststart`
    run([...inputs, '-filter_complex', scene, '-map', '[film]', ...film.split(' '), `${file}.mp4`])
    // The cover is the frame at second 1, well before the first turn at second 3.
    run(['-ss', '1', '-i', `${file}.mp4`, '-frames:v', '1', '-quality', '60', `${file}.webp`])
  }
}

/** Each screen slides away for the next. */
function turnOver(count, frame) {
  // One picture is repeated for 3.5 seconds: 3 to be seen, and 0.5 that overlap with the next
  // screen.
  const still = `loop=-1:1,fps=${RATE},trim=duration=${SECONDS + TURN},setpts=PTS-STARTPTS`
  const screens = Array.from({ length: count }, (_, i) => `[${i}]${still},${frame()},format=yuv420p[s${i}]`)
  const turns = Array.from({ length: count - 1 }, (_, i) => {
    const [from, to] = [i ? `[t${i}]` : '[s0]', i === count - 2 ? '[film]' : `[t${i + 1}]`]
    // Each turn feeds the next. Four pictures turn at seconds 3, 6 and 9, and the film ends at 9 +
    // 3.5 = 12.5.
    return `${from}[s${i + 1}]xfade=slideleft:duration=${TURN}:offset=${SECONDS * (i + 1)}${to}`
  })
  return [...screens, ...turns].join(';')
}

function wholeScreen() {
  return 'scale=-2:920,pad=540:960:-1:-1:0x0f1115'
}

/** Shows its upper half, from top to bottom. */
function acrossScreen() {
  return `scale=960:-2,crop=960:540:0:(ih-540)*0.4*t/${SECONDS + TURN}`
}

function run(args) {
  // If ffmpeg can't be started, `status` is null as well, so `error` has to be looked at first.
  const { status, error } = spawnSync('ffmpeg', ['-loglevel', 'error', '-y', ...args], { stdio: 'inherit' })
  if (error) stop('Install ffmpeg first.')
  if (status !== 0) stop('ffmpeg says above why there is no video.')
}
