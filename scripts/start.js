// npm start: serves the built app together with the sandbox of its service. npm run dev: the same, reloading live.
import { parseArgs } from 'node:util'
import { BUILD, buildApp, installPackages } from './setup.js'

const { values } = parseArgs({ options: { dev: { type: 'boolean' }, port: { type: 'string' } } })
const port = values.port === undefined ? undefined : Number(values.port)

installPackages()
if (!values.dev) await buildApp()

const { createServer, preview } = await import('vite')
const server = values.dev
  ? await createServer({ server: { port } }).then((it) => it.listen())
  : await preview({ build: BUILD, preview: { port } })

const { local, network } = server.resolvedUrls
console.log(`
  Torvane       ${local[0]}
  on a phone    ${network[0] ?? 'no network'}
  demo account  13800138000, password torvane123
  sandbox       ${local[0]}sandbox
`)
