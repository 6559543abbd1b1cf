/** The texts of the page that stands in for a client without a server; it loads no catalogue. */
export const configErrorTexts = {
  en: {
    title: 'Quorel is not configured',
    body: 'This build is not connected to any server.',
    missing: 'Missing runtime configuration (/config.js): {{keys}}',
  },
  fa: {
    title: 'کورل پیکربندی نشده است',
    body: 'این نسخه به هیچ سروری متصل نیست.',
    missing: 'پیکربندی اجرا (config.js/) ناقص است: {{keys}}',
  },
}
