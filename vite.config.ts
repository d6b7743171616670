import { fileURLToPath, URL } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import app from './package.json' with { type: 'json' }
import { agreementPlugin } from './scripts/agreement.ts'
import { sandboxPlugin } from './sandbox/plugin.ts'
import { HOME_SECTIONS, pagePlugin, START } from './scripts/page.ts'
import { textsPlugin } from './scripts/texts.ts'

export default defineConfig({
  cacheDir: '.cache/vite',
  plugins: [
    vue({ features: { optionsAPI: false } }),
    textsPlugin(),
    pagePlugin(),
    sandboxPlugin(),
    agreementPlugin(),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  envPrefix: ['API_BASE_URL', 'WS_BASE_URL', 'BG_MARKET_WS_URL', 'TORVANE_'],
  define: { __APP_VERSION__: JSON.stringify(app.version), __APP_VERSION_CODE__: app.versionCode },
  build: {
    target: 'es2022',
    // "About us" leads there.
    license: { fileName: 'licenses.txt' },
    chunkSizeWarningLimit: 400,
    rolldownOptions: {
      output: {
        codeSplitting: {
          // Each chunk holds everything that it imports, except what the previous ones already hold.
          groups: [
            { name: START, test: /\/src\/main\.ts$/, priority: 2 },
            { name: HOME_SECTIONS, test: /\/HomeSections\.vue$/, priority: 1 },
          ],
        },
      },
    },
  },
  server: { host: true, port: 5173 },
  preview: { host: true, port: 4173 },
  test: {
    include: ['{src,sandbox,scripts}/**/*.test.ts'],
    environment: 'happy-dom',
    // A fresh context for every file instead of a fresh process: that is twice as fast.
    pool: 'vmForks',
    // Where most users are, whatever machine the tests run on.
    env: { TZ: 'Asia/Shanghai' },
    // A busy machine takes long for the sandbox's figures.
    testTimeout: 30_000,
    setupFiles: ['scripts/unit-setup.ts'],
    restoreMocks: true,
    unstubGlobals: true,
  },
})
