import { Dropdown } from 'corvane-component';
import { type ComponentProps, type RefObject, useEffect, useEffectEvent } from 'react';
import { EventShield } from '../EventShield.tsx';
import { MailToolbarTagSelect } from '../tagSelect/index.ts';

type TagDropdownProps = ComponentProps<typeof MailToolbarTagSelect> & {
  cell: RefObject<HTMLElement | null>;
  onClose: () => void;
};

const popupAttribute = 'data-toolbar-tag-select';

/** The tag picker below a toolbar cell. It is mounted only while open, to keep rows cheap. */
export function TagDropdown({ cell, onClose, ...select }: TagDropdownProps) {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    function closeIfOutside({ target }: Event) {
      if (!(target instanceof Element)) return;
      if (!target.closest(`[${popupAttribute}]`) && !cell.current?.contains(target)) close();
    }
    function closeOnEscape({ key, isComposing }: KeyboardEvent) {
      if (key !== 'Escape' || isComposing) return;
      cell.current?.querySelector('button')?.focus();
      close();
    }
    document.addEventListener('mousedown', closeIfOutside, { capture: true, signal });
    document.addEventListener('wheel', closeIfOutside, { capture: true, passive: true, signal });
    document.addEventListener('keydown', closeOnEscape, { signal });
    // A press inside a mail body's frame shows only as the window losing focus to it.
    window.addEventListener('blur', () => document.activeElement?.tagName === 'IFRAME' && close(), {
      signal,
    });
    return () => listeners.abort();
  }, [cell]);

  return (
    <Dropdown
      open
      trigger={[]}
      placement="bottomLeft"
      popupRender={() => (
        <EventShield>
          <MailToolbarTagSelect {...select} popupDataAttributes={{ [popupAttribute]: '' }} />
        </EventShield>
      )}
    >
      <span style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }} />
    </Dropdown>
  );
}
