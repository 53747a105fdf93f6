/*
 * Shows a quoted text above what was sent about it. The quotation is measured once after mounting,
 * and the result sets a data attribute by which the styles clip and fade it. The button clears
 * that state, and nothing sets it again.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { COLORS } from 'veldra-next';
import { TextButton } from '../TextButton.ts';
import { Caption, MessageFrame } from './MessageFrame.ts';

/** A higher quotation is folded to this height, in pixels. */
const MAX_HEIGHT = 180;

const Quotation = styled.div`
  padding-left: 12px;
  border-left: 2px solid ${COLORS.Border};

  &[data-folded='true'] {
    max-height: ${MAX_HEIGHT}px;
    overflow: hidden;
    mask-image: linear-gradient(#000 calc(100% - 32px), transparent);
  }
`;

const Footer = styled.div`
  margin-top: 8px;
  padding-top: 8px;
  border-top: 1px solid ${COLORS.Line};
`;

/** What was sent about a selected text, below that text. */
export function SelectMessage({
  citeContent,
  sendContent,
}: {
  citeContent: ReactNode;
  sendContent: ReactNode;
}) {
  const quotation = useRef<HTMLDivElement>(null);
  const [isFolded, setIsFolded] = useState(false);
  // A layout effect runs before the browser paints, so a high quotation isn't seen unfolded first.
  // The caption counts towards the height, and exactly 180 pixels still stay unfolded.
  useLayoutEffect(() => {
    setIsFolded((quotation.current?.offsetHeight ?? 0) > MAX_HEIGHT);
  }, []);
  return (
    <MessageFrame>
      <Quotation ref={quotation} data-folded={isFolded}>
        <Caption style={{ marginBottom: 4 }}>选取原文：</Caption>
        {citeContent}
      </Quotation>
      {isFolded && (
        <TextButton type="button" onClick={() => setIsFolded(false)}>
          查看更多
        </TextButton>
      )}
      <Footer>{sendContent}</Footer>
    </MessageFrame>
  );
}
