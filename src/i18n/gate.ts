/**
 * The texts of the card that asks for a newer web view. They lie apart from the catalogue because
 * the card has to draw on engines that cannot load the rest of the application.
 */
export const gateTexts = {
  en: {
    webviewOld: {
      title: "The phone's web engine is too old",
      body: 'Quorel needs an up-to-date Android System WebView. Update it from {{store}} and open the app again.',
      update: 'Update from {{store}}',
      bodyDirect:
        'Quorel needs an up-to-date Android System WebView. Update it and open the app again.',
      updateDirect: 'Update WebView',
    },
    stores: { bazaar: 'Cafe Bazaar', myket: 'Myket', play: 'Google Play' },
  },
  fa: {
    webviewOld: {
      title: 'مرورگر داخلی گوشی قدیمی است',
      body: 'برای اجرای کورل باید «Android System WebView» به‌روز شود. از {{store}} به‌روزرسانی کنید و دوباره برنامه را باز کنید.',
      update: 'به‌روزرسانی از {{store}}',
      bodyDirect:
        'برای اجرای کورل باید «Android System WebView» به‌روز شود. آن را به‌روزرسانی کنید و دوباره برنامه را باز کنید.',
      updateDirect: 'به‌روزرسانی WebView',
    },
    stores: { bazaar: 'کافه‌بازار', myket: 'مایکت', play: 'Google Play' },
  },
}
