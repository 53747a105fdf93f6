import { Dropdown, IconButton, MoreIcon } from 'corvane-component';
import { useTranslation } from 'react-i18next';
import { norvo } from '../../norvo.ts';

/** The application's own menu; the window has no frame that could hold it. */
export function AppMenu() {
  const { t } = useTranslation();
  const items = [
    { key: 'showPreferenceWindow', label: t('desktop.menu.preference') },
    { key: 'clearCache', label: t('desktop.menu.clearCache') },
  ] as const;
  return (
    <Dropdown
      autoFocus
      trigger={['click']}
      menu={{
        items: items.map(({ key, label }) => ({
          key,
          label,
          onClick: () => norvo.appMenu[key](),
        })),
      }}
    >
      <IconButton title={t('desktop.menu')} icon={<MoreIcon />} />
    </Dropdown>
  );
}
