/*
 * Holds what is needed to check a permission, ask for it and explain it to the member, as plain
 * data without state. The kind is the key: it leads to the app's authorization field, the Android
 * names and the Chinese texts. Two further pairs of texts word the camera and photo requests for a
 * member who has just chosen to shoot or pick.
 */
import type { AuthorizationField } from '@/platform/permission'

/** "album" writes into the photo album, "mediaRead" reads photos and videos from it. */
export type PermissionKind = 'location' | 'album' | 'camera' | 'mediaRead' | 'microphone'

interface PermissionSpec {
  name: string
  /**
   * Not unique: album and mediaRead both name albumAuthorized, so its answer can't tell writing
   * from reading.
   */
  appField: AuthorizationField
  /**
   * mediaRead mixes names from before and since Android 13, so the list needs filtering by version
   * before it is asked for.
   */
  androidPermissions: string[]
  rationaleTitle: string
  rationaleContent: string
  deniedContent: string
}

/**
 * The Record type demands an entry for every kind: one added to the union without its texts
 * doesn't compile.
 */
export const permissionCatalogue: Record<PermissionKind, PermissionSpec> = {
  location: {
    name: '位置',
    appField: 'locationAuthorized',
    androidPermissions: ['android.permission.ACCESS_FINE_LOCATION', 'android.permission.ACCESS_COARSE_LOCATION'],
    rationaleTitle: '位置权限申请',
    rationaleContent:
      '为了向你展示附近的门店与商品，并在填写收货地址时快速定位，需要获取你的位置信息。位置信息仅用于为你提供本地化服务。',
    deniedContent:
      '未开启位置权限，无法获取当前位置，也无法使用地图选点为收货地址定位。请到系统设置中开启「位置」权限后再继续。',
  },
  album: {
    name: '相册',
    appField: 'albumAuthorized',
    androidPermissions: ['android.permission.WRITE_EXTERNAL_STORAGE'],
    rationaleTitle: '相册权限申请',
    rationaleContent: '保存海报需要把图片写入你的相册，因此需要访问相册权限。',
    deniedContent: '未开启相册权限，无法把海报保存到相册。请到系统设置中开启「相册」权限后再继续。',
  },
  camera: {
    name: '相机',
    appField: 'cameraAuthorized',
    androidPermissions: ['android.permission.CAMERA'],
    rationaleTitle: '相机权限申请',
    rationaleContent: '拍摄照片/视频并上传（如设置头像、发表评价晒图、提交退款凭证）需要使用相机。',
    deniedContent: '未开启相机权限，无法拍摄照片或视频。请到系统设置中开启「相机」权限后再继续。',
  },
  mediaRead: {
    name: '照片',
    appField: 'albumAuthorized',
    androidPermissions: [
      'android.permission.READ_MEDIA_IMAGES',
      'android.permission.READ_MEDIA_VIDEO',
      'android.permission.READ_EXTERNAL_STORAGE',
    ],
    rationaleTitle: '照片/存储权限申请',
    rationaleContent:
      '从相册选择图片/视频并上传（如设置头像、发表评价晒图、提交退款凭证）需要访问你设备中的照片和媒体内容。',
    deniedContent: '未开启照片权限，无法从相册选择图片或视频。请到系统设置中开启「照片」权限后再继续。',
  },
  microphone: {
    name: '麦克风',
    appField: 'microphoneAuthorized',
    androidPermissions: ['android.permission.RECORD_AUDIO'],
    rationaleTitle: '麦克风权限使用说明',
    rationaleContent:
      '录制宠物叫声/语音用于 AI 分析（如叫声识别、语音提问）需要使用麦克风。麦克风仅在你主动录音时开启，不会在后台使用。',
    deniedContent: '未开启麦克风权限，无法录制音频。请到系统设置中开启「麦克风」权限后再继续。',
  },
}

export const cameraRationaleTexts = {
  title: '相机权限使用说明',
  content:
    '你选择了拍摄照片/视频用于上传（如设置头像、发表评价晒图、提交退款凭证），需要使用相机。相机仅在你主动拍摄时使用，不会在后台开启。',
}

/**
 * Matches mediaRead, not album, whose texts speak of saving posters.
 */
export const mediaRationaleTexts = {
  title: '照片/存储权限使用说明',
  content:
    '你选择了从相册选择图片/视频用于上传（如设置头像、发表评价晒图、提交退款凭证），需要访问你设备中的照片和媒体内容。相册内容仅在你主动选择时读取，不会在后台获取。',
}
