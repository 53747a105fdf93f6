/*
 * Wraps a child in a popover holding the card of an address. The controlled version takes its
 * visibility from the parent, and the other keeps that state itself and delegates to it. The
 * content is a separate chunk behind Suspense, and closing the card from within goes through
 * onVisibleChange, the same path as the popover's own changes.
 */
import type { PopoverProps } from 'antd';
import { parseAddr } from 'corvane-spec';
import { lazy, type ReactElement, Suspense, type SyntheticEvent, useState } from 'react';
import { SpinLoading, WithoutArrowPopover } from '#web/components/index.ts';
import { useIsOrgDirectoryEnable } from '#web/hooks/index.ts';

const PeopleCardContent = lazy(async () => ({
  default: (await import('./PeopleCardContent.tsx')).PeopleCardContent,
}));

interface CardMenuProps extends Pick<PopoverProps, 'placement' | 'getPopupContainer'> {
  address: string;
  displayName?: string;
  trigger?: ('click' | 'hover' | 'focus' | 'contextMenu')[];
  /** Called when the user has chosen one of the card's actions. */
  onActionClick?: () => void;
  children: ReactElement;
}

/**
 * React events bubble along the component tree, even out of a popover rendered elsewhere in the
 * page. Without this, a click in the card would also count as a click on the row around its child.
 */
const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();

/** Shows the card of an email address when its child is clicked; other text gets no card. */
export function ControlledPeopleInfoCardMenu({
  address,
  displayName,
  placement = 'bottomLeft',
  trigger = ['click'],
  getPopupContainer,
  visible,
  onVisibleChange,
  onActionClick,
  children,
}: CardMenuProps & { visible: boolean; onVisibleChange: (visible: boolean) => void }) {
  // The hook comes before the early return, so that it runs on every render even if the address
  // turns from valid to invalid.
  const hideOrgContactInfo = !useIsOrgDirectoryEnable();
  if (parseAddr(address).isErr()) return children;
  // The minimum height equals the spinner's 260 px, so the card doesn't grow from a smaller box
  // when its content arrives. Escape is the one key let through, leaving it to handlers further
  // up.
  const content = (
    <div
      role="dialog"
      aria-label={displayName || address}
      style={{ width: 368, minHeight: 260 }}
      onClick={stopPropagation}
      onDoubleClick={stopPropagation}
      onContextMenu={stopPropagation}
      onKeyDown={(event) => event.key === 'Escape' || event.stopPropagation()}
    >
      <Suspense fallback={<SpinLoading style={{ height: 260 }} />}>
        <PeopleCardContent
          address={address}
          displayName={displayName}
          hideOrgContactInfo={hideOrgContactInfo}
          onActionClick={onActionClick}
          onClose={() => onVisibleChange(false)}
        />
      </Suspense>
    </div>
  );
  return (
    <WithoutArrowPopover
      trigger={trigger}
      placement={placement}
      getPopupContainer={getPopupContainer}
      content={content}
      destroyOnHidden
      open={visible}
      onOpenChange={onVisibleChange}
    >
      {children}
    </WithoutArrowPopover>
  );
}

/**
 * defaultVisible sets the initial state; changing it after mounting has no effect.
 */
export function PeopleInfoCardMenu({
  defaultVisible = false,
  ...props
}: CardMenuProps & { defaultVisible?: boolean }) {
  const [visible, setVisible] = useState(defaultVisible);
  return <ControlledPeopleInfoCardMenu {...props} visible={visible} onVisibleChange={setVisible} />;
}
