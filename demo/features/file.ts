import { fail, ok, type Api, type Call } from '../kit'
import { keepUpload } from '../pictures'

async function save(call: Call) {
  const { file } = await call.req.parseBody()
  return file instanceof File ? ok({ url: keepUpload(call, file) }) : fail('请选择要上传的文件')
}

export default function file(api: Api) {
  api.get('file/config', () => ok({ upload_max_filesize: { num: 10 * 1024 } }))
  api.post('file/image', save)
  api.post('file/video', save)
}
