// Opens the app with its demo shop. Other arguments go to the dev server: npm start -- --port 8080
import { spawn } from 'node:child_process'
import { installPackages, root } from './install.mjs'

installPackages()
console.log('\n蓝榆舍 with its demo shop. The address follows; log in with user linxia and password 123456.\n')
const server = spawn(process.execPath, ['node_modules/@dcloudio/vite-plugin-uni/bin/uni.js', '--open', ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
})
server.on('exit', code => process.exit(code ?? 1))
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal))
