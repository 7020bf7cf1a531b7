import { startService } from './service'

const { address, email, invitation } = await startService({
  port: Number(process.env.PORT ?? 8080),
  tell: console.log,
})
console.log(`Tavo: ${address}
  sign in as ${email}; the code appears here
  join with the invitation ${invitation}, or open ${address}/login/invitation/${invitation}`)
