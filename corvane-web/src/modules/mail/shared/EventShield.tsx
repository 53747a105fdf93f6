import { keepKey } from 'corvane-component';
import type { ReactNode, SyntheticEvent } from 'react';

const stop = (event: SyntheticEvent) => event.stopPropagation();

/** React events bubble out of portals; this keeps a popup's from the row or menu that holds it. */
export function EventShield({ children }: { children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only stops events.
    <div
      style={{ display: 'contents' }}
      onClick={stop}
      onDoubleClick={stop}
      onContextMenu={stop}
      onKeyDown={keepKey}
    >
      {children}
    </div>
  );
}
