import { Drawer } from 'antd';
import { CloseIcon, IconButton } from 'corvane-component';
import type { ReactNode } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { headerHeight } from '../header/HeaderParts.tsx';

/** A drawer at the right edge, below the window's buttons. A click beside it closes it. */
export function SideDrawer({
  width = 380,
  padding = 16,
  ...drawer
}: {
  open: boolean;
  title: string;
  onClose: () => void;
  width?: number;
  padding?: number;
  footer?: ReactNode;
  children: ReactNode;
}) {
  const { t } = useTranslation();
  return (
    <Drawer
      {...drawer}
      destroyOnHidden
      // Below dialogs, which may open unasked at the same time.
      zIndex={900}
      closable={false}
      size={width}
      // The container takes the focus, and its ring would frame the whole window.
      rootStyle={{ top: headerHeight, outline: 'none' }}
      styles={{
        mask: { background: 'transparent', backdropFilter: 'none' },
        header: { padding: '8px 8px 8px 16px' },
        body: { padding },
        footer: { padding: 16 },
      }}
      extra={
        <IconButton
          title={t('misctext.close')}
          icon={<CloseIcon size={16} />}
          onClick={drawer.onClose}
        />
      }
    />
  );
}
