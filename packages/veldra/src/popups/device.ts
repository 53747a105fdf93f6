/**
 * Names key codes and tells a phone or tablet from other devices by its user agent, once as the
 * module loads.
 */
export const KEY_CODES = { LEFT: 37, UP: 38, RIGHT: 39, DOWN: 40, ENTER: 13, ESC: 27 } as const;

/**
 * In lower case, as the user agent is lowered before the search.
 */
const phones = ['android', 'iphone', 'symbianos', 'windows phone', 'ipad', 'ipod'];

export function detectDevice(userAgent: string): { isMobile: boolean; isIOS: boolean } {
  const text = userAgent.toLowerCase();
  return {
    isMobile: phones.some((name) => text.includes(name)),
    isIOS: /os [\d._]+ like mac os/.test(text),
  };
}

export const { isMobile, isIOS } = /* @__PURE__ */ detectDevice(
  globalThis.navigator?.userAgent ?? '',
);
