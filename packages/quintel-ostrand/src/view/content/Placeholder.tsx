import type { CSSProperties } from 'react';
import { useValuePart } from '../controllerContext.ts';

const style: CSSProperties = {
  position: 'absolute',
  inset: '0 0 auto',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
  opacity: 0.7,
  pointerEvents: 'none',
};

/** Says what to write, as long as nothing is written. */
export function Placeholder({ text }: { text: string }) {
  const isEmpty = useValuePart(
    ({ composing, document }) =>
      document.children.length <= 1 &&
      composing === '' &&
      (document.getChild(0)?.text ?? '') === '',
  );
  if (text === '' || !isEmpty) return null;
  return (
    <div aria-hidden style={style}>
      {text}
    </div>
  );
}
