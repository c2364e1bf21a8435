/** The web address on which the server has just asked for a payment. */
let received = ''

export const receiveWebAddress = (address: unknown) => void (received = String(address ?? ''))

/** Whether to pay there: anybody can make a link to the page that shows it, with any address. */
export const isReceivedAddress = (address: string) => /^https?:\/\//i.test(address) && address === received
