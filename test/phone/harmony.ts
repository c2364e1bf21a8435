type Call = (...given: never[]) => unknown
type Calls = Record<string, Call>
interface Answers { resolve: (result?: object) => void, reject: (reason?: string) => void }
type Define = (name: string, run: (options: never, answers: Answers) => void) => Call

/** What the system's own half does on a phone. */
export interface HarmonySystem {
  payment: { request: (way: { id: string }, order: unknown, paid: () => void, failed: () => void) => void }
  gallery: { pick: (chosen: (album: { files: string[] }) => void) => void }
  io: { getFileInfo: (wanted: { filePath: string, success: (info: { size: number }) => void, fail: () => void }) => void }
  device: { dial: (number: string) => void }
  runtime: { quit: () => void }
  /** Bytes of each local file. */
  files: Map<string, Buffer>
  /** What becomes of a picture that was made smaller. */
  packed: Buffer
}

interface FileOptions {
  filePath: string
  position?: number
  length?: number
  data: string
  srcPath: string
  destPath: string
  success: (result: object) => void
  fail: (error: object) => void
}

/** The calls that HarmonyOS answers as Android does. Whatever else the app calls has to be looked up first, and comes below if it differs. */
const ALIKE = [
  'chooseImage', 'chooseVideo', 'closePreviewImage', 'createInnerAudioContext', 'downloadFile', 'getImageInfo', 'getNetworkType', 'getRecorderManager',
  'getStorageSync', 'getSystemInfoSync', 'getUniverifyManager', 'hideKeyboard', 'hideLoading', 'hideToast', 'login', 'onNetworkStatusChange',
  'openAppAuthorizeSetting', 'previewImage', 'removeStorageSync', 'request', 'saveImageToPhotosAlbum', 'setClipboardData', 'setStorageSync',
  'share', 'showActionSheet', 'showLoading', 'showModal', 'showToast', 'stopPullDownRefresh', 'uploadFile',
]

const isInAlbum = (path: string) => path.startsWith('file://media/')
const endingOf = (path: string) => path.split('/').pop()!.split('.').pop()!

/** What HarmonyOS has of `uni` beside the framework's own half: an Android's calls where they do the same, and those that don't. */
export function harmonyCalls(define: Define, android: Calls, system: HarmonySystem): Record<string, unknown> {
  const { files } = system
  /** Tells as the file manager does. */
  const file = (work: (options: FileOptions) => object) => (options: FileOptions) => {
    try {
      options.success(work(options))
    }
    catch (error) {
      options.fail({ errMsg: String(error) })
    }
  }
  const bytesOf = (path: string) => {
    const bytes = files.get(path)
    if (!bytes) throw new Error(`no such file ${path}`)
    return bytes
  }

  return {
    ...Object.fromEntries(ALIKE.map(name => [name, android[name]])),
    env: { USER_DATA_PATH: 'file://data' },
    exit: define('exit', () => system.runtime.quit()),
    getSystemSetting: () => ({ locationEnabled: true, bluetoothEnabled: false, wifiEnabled: true }),
    // "denied" is also what was never asked for; the scanner, the camera and the album are the system's own, and never ask.
    getAppAuthorizeSetting: () => ({ albumAuthorized: 'denied', cameraAuthorized: 'denied', locationAuthorized: 'denied', microphoneAuthorized: 'denied' }),
    scanCode: define('scanCode', (_options, { resolve }) => resolve({ result: '一段文字', scanType: 'QR_CODE' })),

    // WeChat's order comes as text.
    requestPayment: define('requestPayment', ({ provider, orderInfo }: { provider: string, orderInfo: string }, { resolve, reject }) => {
      system.payment.request({ id: provider }, provider === 'wxpay' ? JSON.parse(orderInfo) : orderInfo, resolve, reject)
    }),

    chooseMedia: define('chooseMedia', ({ count, mediaType: [fileType] }: { count: number, mediaType: string[] }, { resolve }) => {
      system.gallery.pick(({ files: paths }) => resolve({
        type: fileType,
        // A film's size is in KB.
        tempFiles: paths.slice(0, count).map(path => ({ fileType, tempFilePath: path, size: bytesOf(path).length / (fileType === 'video' ? 1024 : 1) })),
      }))
    }),

    // By the ending of its name it knows the format, in small letters. For any other there is neither success nor failure.
    compressImage: define('compressImage', ({ src }: { src: string }, { resolve }) => {
      const ending = endingOf(src)
      if (!['jpg', 'jpe', 'jpeg', 'png', 'webp', 'heif'].includes(ending)) return
      const tempFilePath = `file://cache/small_${files.size}.${ending}`
      files.set(tempFilePath, system.packed)
      resolve({ tempFilePath })
    }),

    getFileInfo: define('getFileInfo', ({ filePath }: { filePath: string }, { resolve, reject }) => {
      const bytes = isInAlbum(filePath) ? undefined : files.get(filePath)
      if (bytes) resolve({ size: bytes.length })
      else reject('no such file or directory')
    }),

    getFileSystemManager: () => ({
      readFile: file(({ filePath, position = 0, length = Infinity }) => ({ data: bytesOf(filePath).subarray(position, position + length).toString('base64') })),
      writeFile: file(({ filePath, data }) => files.set(filePath, Buffer.from(data, 'base64'))),
      copyFile: file(({ srcPath, destPath }) => files.set(destPath, bytesOf(srcPath))),
    }),

    makePhoneCall: define('makePhoneCall', ({ phoneNumber }: { phoneNumber: string }, { resolve, reject }) => {
      if (!/^[\d+*#;,]+$/.test(phoneNumber.trim())) return reject('invalid phone number')
      system.device.dial(phoneNumber)
      resolve()
    }),
  }
}
