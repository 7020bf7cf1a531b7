import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'

const service = `http://127.0.0.1:${process.env.SERVICE_PORT ?? 8081}`

export default defineConfig({
  plugins: [react()],
  resolve: { tsconfigPaths: true },
  server: {
    host: '127.0.0.1',
    port: Number(process.env.PORT ?? 8080),
    strictPort: true,
    proxy: {
      '/v1': service,
      '/control': service,
      '/media': service,
      '/ws': { target: service, ws: true },
    },
  },
  test: { include: ['src/**/*.test.{ts,tsx}', 'service/**/*.test.ts'], environment: 'node' },
})
