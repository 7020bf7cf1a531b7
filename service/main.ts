import { startService } from './service'

const service = await startService({ port: Number(process.env.PORT ?? 8080) })
console.log(`Tavo: ${service.address}`)
