import { LazyPopup } from 'corvane-component';
import type { ReactElement, ReactNode } from 'react';
import { WithoutArrowPopover } from '#web/components/index.ts';

/** A panel below a header entrance. Whoever opens it by a click can go on typing in the text. */
export function HeaderPanel({
  label,
  content,
  children,
}: {
  label: string;
  content: ReactNode;
  children: ReactElement;
}) {
  const renderPanel = (anchor: ReactElement) => (
    <WithoutArrowPopover
      destroyOnHidden
      trigger="click"
      placement="bottomRight"
      align={{ offset: [0, 4] }}
      label={label}
      content={<div style={{ padding: 12 }}>{content}</div>}
    >
      {anchor}
    </WithoutArrowPopover>
  );
  return (
    <LazyPopup opensOn="click" renderPopup={renderPanel}>
      {children}
    </LazyPopup>
  );
}
