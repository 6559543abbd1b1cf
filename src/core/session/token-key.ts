/** Where the device keeps the session's token. The first file of the page reads it, and must stay small. */
export const TOKEN_KEY = 'quorel_token'
