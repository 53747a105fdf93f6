import Cookies from 'js-cookie';
import { getStandardLanguage, type Language } from './language.ts';

export const COOKIE_NAME = 'zv_l';
export const KORRIN_COOKIE_NAME = 'SSO_LANG_V2';
const SHOW_VREX_KEY_INDICATOR = 'ShowVrexKey';
const NAVIGATOR_LANGUAGE_REGEX = /language\/(\S+)/i;

export const hasWindow = () => typeof window !== 'undefined';

/** A page that embeds ours passes the language as JSON in the window's name. */
function readWindowName(): string | undefined {
  try {
    const language: unknown = JSON.parse(window.name)?.language;
    return typeof language === 'string' ? language : undefined;
  } catch {
    return undefined;
  }
}

/** The language that the user agent, the embedding page or a cookie names. */
export function languageDetector(): Language | undefined {
  if (!hasWindow()) return undefined;
  const code =
    NAVIGATOR_LANGUAGE_REGEX.exec(navigator.userAgent)?.[1] ||
    readWindowName() ||
    Cookies.get(COOKIE_NAME) ||
    Cookies.get(KORRIN_COOKIE_NAME);
  return code ? getStandardLanguage(code) : undefined;
}

/** Whether translators have asked to see the keys instead of the texts. */
export function needShowVrexKey(): boolean {
  if (!hasWindow()) return false;
  const isMarked = (text: string) =>
    text.toLowerCase().includes(SHOW_VREX_KEY_INDICATOR.toLowerCase());
  return (
    isMarked(navigator.userAgent) ||
    (location.host.startsWith('pre-') && isMarked(location.href)) ||
    Cookies.get(SHOW_VREX_KEY_INDICATOR) === '1'
  );
}

export function setLanguageCookie(lang: string, currentDomainOnly = false): void {
  if (!hasWindow()) return;
  const { hostname } = location;
  const domain = currentDomainOnly ? hostname : `.${hostname.split('.').slice(-2).join('.')}`;
  Cookies.remove(COOKIE_NAME);
  Cookies.set(COOKIE_NAME, lang, { expires: 365, domain });
  // The browser refuses a parent domain such as co.uk, or the tail of an IP address.
  if (Cookies.get(COOKIE_NAME) !== lang) Cookies.set(COOKIE_NAME, lang, { expires: 365 });
}
