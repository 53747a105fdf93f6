/*
 * Bundles the translation catalogues and builds i18next instances from them, with English for what
 * a language lacks. All texts are loaded with the module, so that an instance needs no file access
 * later. The type declaration and the options given to `init` describe the same key format and
 * have to change together.
 */
import i18next, { type i18n, type TFunction } from 'i18next';
import { customConfiguration } from '#common/customConfig/index.ts';
import en from '../../translations/en.json' with { type: 'json' };
import es_419 from '../../translations/es_419.json' with { type: 'json' };
import fr_FR from '../../translations/fr_FR.json' with { type: 'json' };
import id_ID from '../../translations/id_ID.json' with { type: 'json' };
import ja_JP from '../../translations/ja_JP.json' with { type: 'json' };
import ko_KR from '../../translations/ko_KR.json' with { type: 'json' };
import ms_MY from '../../translations/ms_MY.json' with { type: 'json' };
import pt_BR from '../../translations/pt_BR.json' with { type: 'json' };
import pt_PT from '../../translations/pt_PT.json' with { type: 'json' };
import ru_RU from '../../translations/ru_RU.json' with { type: 'json' };
import th_TH from '../../translations/th_TH.json' with { type: 'json' };
import tr_TR from '../../translations/tr_TR.json' with { type: 'json' };
import vi_VN from '../../translations/vi_VN.json' with { type: 'json' };
import zh_CN from '../../translations/zh_CN.json' with { type: 'json' };
import zh_HK from '../../translations/zh_HK.json' with { type: 'json' };
import zh_TW from '../../translations/zh_TW.json' with { type: 'json' };

// So the type checker finds every key that the English catalogue lacks.
declare module 'i18next' {
  interface CustomTypeOptions {
    /**
     * The catalogues are flat: `desktop.quit.anyway` is one key, not a path through nested
     * objects.
     */
    keySeparator: false;
    nsSeparator: false;
    resources: { translation: typeof en };
  }
}

/** The main process's texts by locale key. */
const fullLanguageResource: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  en,
  zh_CN,
  zh_TW,
  pt_PT,
  zh_HK,
  ja_JP,
  vi_VN,
  fr_FR,
  ru_RU,
  ko_KR,
  es_419,
  tr_TR,
  pt_BR,
  ms_MY,
  id_ID,
  th_TH,
};

/** The main process's texts; its `t` always returns them in the language last changed to. */
export function createTranslation(language: string): i18n {
  // An instance of its own keeps its language apart from i18next's shared default one.
  const instance = i18next.createInstance();
  // With the resources at hand and `initAsync` off, the texts are ready when this call returns, so
  // the promise need not be awaited. Inserted values are not escaped for HTML; a caller that puts
  // a text into markup has to do so.
  void instance.init({
    lng: language,
    fallbackLng: 'en',
    keySeparator: false,
    nsSeparator: false,
    initAsync: false,
    interpolation: { escapeValue: false },
    resources: Object.fromEntries(
      Object.entries(fullLanguageResource).map(([key, translation]) => [key, { translation }]),
    ),
  });
  return instance;
}

/** The application's name in the present language. */
export function getAppName(t: TFunction): string {
  // The configuration holds a key and not the name itself, so the name can differ by language.
  return t(customConfiguration.appNameLanguageKey);
}
