import { readFileSync } from 'node:fs'
import react from '@vitejs/plugin-react'
import { build, type Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { rounds } from './tools/courses.ts'
import { firstScript } from './tools/first_script.ts'
import { firstVisit } from './tools/first_visit.ts'
import { licences } from './tools/licences/licences.ts'
import { release } from './tools/release.ts'
import { commonModules, newsModules, sharedModules, tabFiles, tabModules } from './tools/tab_files.ts'

/** Asked by the name of the page: it answers with addresses under it. */
const service = { target: `http://127.0.0.1:${process.env.SERVICE_PORT ?? 8081}` }

/** Files of what always comes together; everything else is split by who needs it. */
const groups = [
  { name: 'first', tags: ['$initial' as const], priority: 1 },
  { name: 'icons', test: /lucide-react/, minShareCount: 2 },
  ...Object.entries({
    common: commonModules,
    tabs: tabModules,
    news: newsModules,
    shared: sharedModules,
  }).map(([name, modules]) => ({
    name,
    test: (id: string) => modules.has(id),
    // What only one part needs stays in its own file, and so out of the way of all others.
    minShareCount: 2,
    includeDependenciesRecursively: false,
  })),
]

/** Without the list of everybody who shares a file. */
const shortName = (name: string) => `assets/${name.split('~')[0]}-[hash]`

export default defineConfig({
  plugins: [
    react(),
    licences(),
    firstPicture(),
    ownScriptsOnly(),
    serviceWorker(),
    noWorker(),
    tabFiles(),
    release(),
    firstVisit(),
    firstScript(),
  ],
  resolve: { tsconfigPaths: true },
  // What a worker needs only now and then stays in files of its own.
  worker: { format: 'es' },
  build: {
    // Here the local service, journeys and figures find it. `dist` is what `npm run build` makes for a real server.
    outDir: '.cache/app',
    target: 'es2024',
    // Every browser of that age preloads modules by itself.
    modulePreload: { polyfill: false },
    // The gallery and the pages of journeys are served in development only.
    rolldownOptions: {
      input: 'index.html',
      output: {
        codeSplitting: { groups },
        chunkFileNames: ({ name }) => `${shortName(name)}.js`,
        assetFileNames: ({ names }) => `${shortName(names[0]!.replace(/\.\w+$/, ''))}[extname]`,
      },
    },
  },
  server: {
    host: '127.0.0.1',
    port: Number(process.env.PORT ?? 8080),
    strictPort: true,
    proxy: {
      '/v1': service,
      '/control': service,
      '/media': service,
      '/release': service,
      '/ws': { ...service, ws: true },
      '/rtc': { ...service, ws: true },
    },
  },
  test: {
    include: ['src/**/*.test.{ts,tsx}', '{service,tools}/**/*.test.ts'],
    environment: 'node',
    setupFiles: ['tools/patient_tests.ts', 'tools/random_tests.ts'],
    // A third less work than processes, and as far apart.
    pool: 'threads',
    // For what hangs. How fast something is, `bench/` tells: a busy machine is no fault.
    testTimeout: 300_000 * (rounds ?? 1),
    hookTimeout: 300_000,
  },
})

/** Draws the mark into the page itself, so that it is there before any other file. */
function firstPicture(): Plugin {
  return {
    name: 'first-picture',
    transformIndexHtml: page =>
      page.replace('<!-- mark -->', () => readFileSync('src/app/widgets/brand/mark.svg', 'utf8')),
  }
}

/**
 * The page runs no script but its own, whoever serves it. Pictures, videos and uploads go wherever the service keeps
 * them, and reports to an address of their own.
 */
function ownScriptsOnly(): Plugin {
  const { VITE_API_BASE, VITE_ERROR_REPORT_ADDRESS } = process.env
  const named = [VITE_API_BASE, VITE_ERROR_REPORT_ADDRESS].flatMap(url => (url ? [new URL(url).origin] : []))
  const rules = {
    'default-src': ["'self'"],
    // Photos and codes are read by compiled code.
    'script-src': ["'self'", "'wasm-unsafe-eval'"],
    // The encoder of sounds brings its worker along in its own file.
    'worker-src': ["'self'", 'blob:'],
    'style-src': ["'self'", "'unsafe-inline'"],
    'font-src': ["'self'", 'data:'],
    'img-src': ["'self'", 'https:', 'data:', 'blob:'],
    'media-src': ["'self'", 'https:', 'blob:'],
    'connect-src': ["'self'", 'https:', 'wss:', 'data:', 'blob:', ...named],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
    'form-action': ["'none'"],
  }
  const content = Object.entries(rules)
    .map(([kind, sources]) => [kind, ...sources].join(' '))
    .join('; ')
  return {
    name: 'own-scripts-only',
    apply: 'build',
    transformIndexHtml: () => [
      {
        tag: 'meta',
        attrs: { 'http-equiv': 'Content-Security-Policy', content },
        injectTo: 'head-prepend',
      },
    ],
  }
}

/** One file of its own: what it has in common with the app would otherwise cut the app's first file in two. */
function serviceWorker(): Plugin {
  return {
    name: 'service-worker',
    apply: 'build',
    async generateBundle() {
      const made = await build({
        configFile: false,
        logLevel: 'warn',
        resolve: { tsconfigPaths: true },
        publicDir: false,
        build: {
          target: 'es2024',
          write: false,
          // It may load nothing later.
          rolldownOptions: { input: 'src/service_worker.ts', output: { codeSplitting: false } },
        },
      })
      if (!('output' in made)) return this.error('No service worker')
      this.emitFile({ type: 'asset', fileName: 'service_worker.js', source: made.output[0].code })
    },
  }
}

/** What changes while it is looked at is kept by no worker, and that of a former build goes. */
function noWorker(): Plugin {
  return {
    name: 'no-worker',
    configureServer: ({ middlewares }) => {
      middlewares.use((request, _, next) => {
        if (request.url === '/service_worker.js') request.url = '/tools/no_worker.ts'
        next()
      })
    },
  }
}
