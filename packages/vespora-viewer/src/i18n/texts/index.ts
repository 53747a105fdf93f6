import en_US from './en_US.json';
import es_419 from './es_419.json';
import fr_FR from './fr_FR.json';
import id_ID from './id_ID.json';
import ja_JP from './ja_JP.json';
import ko_KR from './ko_KR.json';
import ms_MY from './ms_MY.json';
import pt_BR from './pt_BR.json';
import pt_PT from './pt_PT.json';
import ru_RU from './ru_RU.json';
import th_TH from './th_TH.json';
import tr_TR from './tr_TR.json';
import vi_VN from './vi_VN.json';
import zh_CN from './zh_CN.json';
import zh_HK from './zh_HK.json';
import zh_TW from './zh_TW.json';

export const texts = {
  en_US,
  es_419,
  fr_FR,
  id_ID,
  ja_JP,
  ko_KR,
  ms_MY,
  pt_BR,
  pt_PT,
  ru_RU,
  th_TH,
  tr_TR,
  vi_VN,
  zh_CN,
  zh_HK,
  zh_TW,
};
