/**
 * Reads the browser's navigator once at load and derives constant platform flags from it; without
 * a navigator the defaults make every flag false.
 */
const { platform = '', userAgent = '', maxTouchPoints = 0 } = globalThis.navigator ?? {};

const isTabletPretendingToBeMac = /^mac/i.test(platform) && maxTouchPoints > 1;

export const IS_IOS = /iphone|ipad|ipod/i.test(platform) || isTabletPretendingToBeMac;
/**
 * iOS counts as Mac here, so test IS_IOS first to tell them apart.
 */
export const IS_MAC = /mac/i.test(platform) || IS_IOS;
export const IS_ANDROID = /android/i.test(userAgent);
export const IS_SAFARI = /applewebkit/i.test(userAgent) && !/chrom(e|ium)/i.test(userAgent);
export const IS_MOBILE = IS_IOS || IS_ANDROID;
export const IS_TOUCH_DEVICE = maxTouchPoints > 0;
