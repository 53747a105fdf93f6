import { useContext } from 'react';
import { ConfigContext } from '../theme/ConfigProvider.tsx';

const chinese = { confirm: '确定', cancel: '取消' };
const english = { confirm: 'OK', cancel: 'Cancel' };

/** The labels of buttons to which the caller gives none. */
export function useButtonLabels() {
  const { locale } = useContext(ConfigContext);
  return locale.startsWith('zh') ? chinese : english;
}
