import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import react from '@vitejs/plugin-react'
import { build, preview } from 'vite'

/**
 * Builds a page and answers every location with it, as the app's server does with the app. The files of a public
 * folder lie beside it.
 */
export async function servePage(name: string, { folder = 'journeys/pages', publicDir = '' } = {}) {
  const outDir = await mkdtemp(join(tmpdir(), 'page-'))
  const file = `${folder}/${name}.html`
  await build({
    configFile: false,
    logLevel: 'error',
    plugins: [react()],
    resolve: { tsconfigPaths: true },
    publicDir: publicDir || false,
    build: { outDir, emptyOutDir: true, target: 'es2024', rolldownOptions: { input: file } },
  })
  const server = await preview({
    configFile: false,
    build: { outDir },
    preview: { host: '127.0.0.1', port: 0 },
    appType: 'mpa',
    plugins: [
      {
        name: 'every-location',
        configurePreviewServer: ({ middlewares }) => {
          middlewares.use((request, _, next) => {
            if (request.headers.accept?.includes('text/html')) request.url = `/${file}`
            next()
          })
        },
      },
    ],
  })
  return {
    url: server.resolvedUrls!.local[0]!,
    stop: async () => {
      await server.close()
      await rm(outDir, { recursive: true })
    },
  }
}

/** Builds a script for `page.evaluate`. */
export async function buildScript(name: string, { folder = 'journeys/pages' } = {}) {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    resolve: { tsconfigPaths: true },
    publicDir: false,
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      target: 'es2024',
      minify: false,
      lib: { entry: `./${folder}/${name}`, formats: ['iife'], name },
    },
  })
  const [bundle] = [built].flat()
  if (!bundle || !('output' in bundle)) throw new Error(`${name} was not built`)
  return bundle.output[0].code
}
