import Cookies from 'js-cookie';
import { afterEach, expect, it } from 'vitest';
import { kitDate, setDateLocale } from '../time/kitDate.ts';
import { addResourceBundle, changeLanguage, clear, initI18n, isChinese, t } from './kitI18n.ts';
import { getStandardLanguage, Language } from './language.ts';
import { languageDetector, setLanguageCookie } from './pageLanguage.ts';

const windowName = window.name;
const today = (text: string) => ({ pc_calendar_goto_today: text });

afterEach(() => {
  clear();
  window.name = windowName;
  for (const name of Object.keys(Cookies.get())) Cookies.remove(name);
});

it.each([
  ['zh-Hans', 'zh_CN'],
  ['zh-Hant-HK', 'zh_HK'],
  ['zh-Hant-TW', 'zh_TW'],
  ['KO_kr', 'ko_KR'],
  ['pt-BR', 'pt_BR'],
  ['es-MX', 'es_419'],
  ['de', 'en_US'],
  ['constructor', 'en_US'],
  ['', 'en_US'],
])('maps "%s" to %s', (code, name) => {
  expect(Language[getStandardLanguage(code)]).toBe(name);
});

it("prefers the window's name to our cookie, and that to the sign-on's", () => {
  window.name = 'not json';
  expect(languageDetector()).toBeUndefined();
  Cookies.set('SSO_LANG_V2', 'ZH-CN');
  expect(languageDetector()).toBe(Language.zh_CN);
  setLanguageCookie('zh-tw');
  expect(languageDetector()).toBe(Language.zh_TW);
  window.name = '{"language":"ja"}';
  expect(languageDetector()).toBe(Language.ja_JP);
});

it('falls back along its chains, and adds bundles that came early', () => {
  addResourceBundle({ en_US: { greeting: 'Hello {{name}}' } }, 'host');
  initI18n('zh-HK', { en_US: today('Today'), zh_CN: today('今天') });
  expect(t('pc_calendar_goto_today')).toBe('今天');
  expect([isChinese(), isChinese({ simplifiedOnly: false })]).toEqual([false, true]);
  changeLanguage('th');
  expect([t('pc_calendar_goto_today'), t('host:greeting', { name: 'R&D' })]).toEqual([
    'Today',
    'Hello R&D',
  ]);
  expect(() => initI18n()).toThrow('Do not repeat init i18n');
});

it("starts again after clear, in the browser's language or with keys for translators", () => {
  initI18n(undefined, { en_US: today('Today') });
  expect(t('pc_calendar_goto_today')).toBe('Today');
  clear();
  Cookies.set('ShowVrexKey', '1');
  initI18n('en', { en_US: today('Today') });
  expect(t('pc_calendar_goto_today')).toBe('pc_calendar_goto_today');
});

it('writes Vietnamese dates as they are written there', () => {
  setDateLocale('vi_VN');
  expect(kitDate('2026-12-28').format('ll, MMM')).toBe('28/12/2026, thg 12');
  setDateLocale('en');
});
