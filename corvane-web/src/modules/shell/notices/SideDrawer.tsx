import { Drawer } from 'antd';
import { CloseIcon, IconButton } from 'corvane-component';
import { type ReactNode, useState } from 'react';
import { useFocusReturn } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { headerHeight } from '../header/HeaderParts.tsx';

function FocusReturn() {
  useFocusReturn();
  return null;
}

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
  const [isShown, setIsShown] = useState(false);
  if (drawer.open && !isShown) setIsShown(true);
  return (
    <>
      {isShown && <FocusReturn />}
      <Drawer
        {...drawer}
        afterOpenChange={setIsShown}
        destroyOnHidden
        // The library would return the focus after the closing animation, whatever the user is in by then.
        focusable={{ focusTriggerAfterClose: false }}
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
    </>
  );
}
