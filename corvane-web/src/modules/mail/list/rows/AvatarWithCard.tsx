import { parseAddr } from 'corvane-spec';
import { type MouseEvent, type ReactNode, Suspense, useState } from 'react';
import { LazyPeopleInfoCardMenu } from '#web/modules/people/index.ts';

/** A row's avatar that opens the people card. The popover is mounted only while it is open. */
export function AvatarWithCard({
  address,
  displayName,
  children,
}: {
  address: string;
  displayName: string;
  children: ReactNode;
}) {
  const [isOpen, setIsOpen] = useState(false);
  function handleClick(event: MouseEvent) {
    // With a modifier, the click selects the row.
    if (parseAddr(address).isErr() || event.ctrlKey || event.metaKey || event.shiftKey) return;
    event.stopPropagation();
    if (!isOpen) setIsOpen(true);
  }
  const avatar = (
    // biome-ignore lint/a11y: a shortcut for the pointer; the reading pane has the same card.
    <span
      style={{ display: 'flex', cursor: address.includes('@') ? 'pointer' : undefined }}
      onClick={handleClick}
    >
      {children}
    </span>
  );
  if (!isOpen) return avatar;
  return (
    <Suspense fallback={avatar}>
      <LazyPeopleInfoCardMenu
        address={address}
        displayName={displayName}
        visible
        placement="bottomRight"
        onVisibleChange={setIsOpen}
      >
        {avatar}
      </LazyPeopleInfoCardMenu>
    </Suspense>
  );
}
