import { textEllipsisCss } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { type MouseEvent, type RefObject, useEffect, useState } from 'react';
import { styled } from 'styled-components';
import { SecondaryText } from '../paneLayout.ts';
import { MailDetailSubject } from '../subject/MailDetailSubject.tsx';
import { type HeaderActionItem, HeaderActions } from './HeaderActions.tsx';

/** Takes no room, so that the bar appears without moving the body. */
const Rail = styled.div`
  position: sticky;
  top: 0;
  z-index: 2;
  height: 0;
  margin: 0 calc(-1 * var(--gutter));
`;

const Bar = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 4px 16px;
  min-height: 44px;
  padding: 8px var(--gutter);
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  background: ${({ theme }) => theme.colorBackgroundContainer};
  cursor: pointer;
`;

const Text = styled.div`
  ${textEllipsisCss}
  /* In a narrow pane, the commands go below it. */
  flex: 1 1 200px;
  font-weight: 600;

  ${SecondaryText} {
    margin-left: 8px;
    font-weight: 400;
    vertical-align: middle;
  }
`;

/** Keeps the subject and the commands at hand once the header has scrolled away. */
export function StickyHeader({
  mail,
  header,
  actions,
}: {
  mail: MailDetail;
  header: RefObject<HTMLElement | null>;
  actions: readonly HeaderActionItem[];
}) {
  const [isStuck, setIsStuck] = useState(false);
  useEffect(() => {
    if (!header.current) return;
    const observer = new IntersectionObserver((entries) => {
      const entry = entries.at(-1);
      // A hidden tab's header has no size; it hasn't scrolled anywhere.
      if (entry?.boundingClientRect.height) setIsStuck(!entry.isIntersecting);
    });
    observer.observe(header.current);
    return () => observer.disconnect();
  }, [header]);

  function scrollToHeader(event: MouseEvent) {
    if (event.defaultPrevented) return;
    event.stopPropagation();
    header.current?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  }

  return (
    <Rail>
      {isStuck && (
        <Bar data-sticky-header onClick={scrollToHeader}>
          <Text>
            <MailDetailSubject inline subject={mail.subject} />
            <SecondaryText>{mail.from.displayName || mail.from.displayEmail}</SecondaryText>
          </Text>
          <HeaderActions items={actions} />
        </Bar>
      )}
    </Rail>
  );
}
