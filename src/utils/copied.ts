/** Chinese keyboards write figures and letters as wide as a character, too: "１３８" is "138". */
export const halfWidth = (text: string) => text.replace(/[！-～]/g, sign => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))

/** A number that was typed in groups, as it is printed: "SV20 2700 016". */
export const inOnePiece = (text: string) => halfWidth(text).replace(/\s/g, '')

/** Of a code that was typed or pasted ("推荐码：LYS01，快来") its letters and digits, without what stands before its colon. */
export const codeOf = (text: string) => halfWidth(text).replace(/^.*:(?=.*[\da-z])/i, '').replace(/[^\da-z]/gi, '')
