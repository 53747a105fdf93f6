/**
 * Detects the platform once, on loading; the fallbacks let the module load without a browser, too.
 */
const { userAgent = '', vendor = '' } = globalThis.navigator ?? {};

// Windows phones claimed to be iPhones.
export const IS_IOS = /iPad|iPhone|iPod/.test(userAgent) && !('MSStream' in globalThis);
export const IS_BROWSER = typeof globalThis.document?.createElement === 'function';
export const IS_SAFARI = vendor === 'Apple Computer, Inc.';
