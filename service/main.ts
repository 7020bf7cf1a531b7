import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { appDirectory } from './kit/app_files'
import { startService } from './service'

const port = Number(process.env.PORT ?? 8080)

try {
  const { address, email, invitation, staff } = await startService({
    port,
    tell: console.log,
    webPush: Boolean(process.env.WEB_PUSH),
    // Phones that have an earlier build from this machine are led to the new one.
    ...(process.env.LOCAL_BUILD && { oldestApp: versionBuiltHere() }),
  })
  // During development, another server (PAGE) gives out the app.
  const page = process.env.PAGE ?? address
  console.log(`Tavo: ${page}
  sign in as ${email}; the code appears here
  join with the invitation ${invitation}, or open ${page}/login/invitation/${invitation}`)
  for (const { email, role, permissions } of staff)
    console.log(`  ${email} is ${role === 'ADMIN' ? 'an admin' : 'a moderator'}: ${permissions.join(', ')}`)
} catch (error) {
  if (!(error instanceof Error && 'code' in error && error.code === 'EADDRINUSE')) throw error
  console.error(`Port ${port} is taken. Choose another one with PORT=…`)
  process.exitCode = 1
}

function versionBuiltHere(): string {
  return JSON.parse(readFileSync(join(appDirectory, 'release.json'), 'utf8')).versionName
}
