import { useCallback, useState } from 'react';
import { createPortal } from 'react-dom';
import { PeopleInfoCardMenu } from '#web/modules/people/index.ts';

/** In pixels of the page's viewport. */
type MentionPosition = { top: number; left: number; width: number; height: number };

/** Opens the people card over a mention in a body frame. Render `ctxHolder` once. */
export function useMentionPreviewCard() {
  const [shown, setShown] = useState<{ key: number; address: string; position: MentionPosition }>();
  const show = useCallback(
    (address: string, position: MentionPosition) =>
      setShown({ key: Date.now(), address, position }),
    [],
  );
  const ctxHolder =
    shown &&
    // A tab would place a fixed element from its own corner.
    createPortal(
      <div
        key={shown.key}
        data-testid="mention-preview-card"
        style={{ position: 'fixed', pointerEvents: 'none', ...shown.position }}
      >
        <PeopleInfoCardMenu address={shown.address} placement="bottomLeft" defaultVisible>
          <div style={{ width: '100%', height: '100%', userSelect: 'none' }}>&nbsp;</div>
        </PeopleInfoCardMenu>
      </div>,
      document.body,
    );
  return { show, ctxHolder };
}
