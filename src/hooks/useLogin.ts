import { handleLoginBack, setLoginBack } from '@/utils/loginBack'

export { handleLoginBack, setLoginBack }
export type { LoginBackTarget } from '@/utils/loginBack'

export const useLogin = () => ({ setLoginBack, handleLoginBack })
