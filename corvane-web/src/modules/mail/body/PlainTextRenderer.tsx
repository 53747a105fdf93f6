import { convertTextToSegments, normalizeUrl } from 'corvane-utils';
import { type MouseEvent, useEffectEvent, useLayoutEffect, useMemo, useRef } from 'react';
import { styled } from 'styled-components';

const Text = styled.div`
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: 14px;
  line-height: 1.6;
  white-space: pre-wrap;
  overflow-wrap: anywhere;
  unicode-bidi: plaintext;

  a {
    color: ${({ theme }) => theme.colorLinkPrimary};
    text-decoration: underline;
  }
`;

export interface PlainTextRendererProps {
  text: string;
  enableConvertEmailAndUriToLinks?: boolean;
  onLinkClick?: (url: string) => unknown;
  disableBodySelection?: boolean;
  onRendered?: (root: HTMLElement) => void;
}

function renderWithLinks(text: string) {
  let offset = 0;
  return convertTextToSegments(text).map((segment) => {
    offset += segment.content.length;
    if (segment.type === 'text') return segment.content;
    return (
      <a key={offset} href={segment.url} draggable={false}>
        {segment.content}
      </a>
    );
  });
}

export function PlainTextRenderer(props: PlainTextRendererProps) {
  const { text, enableConvertEmailAndUriToLinks: hasLinks, disableBodySelection } = props;
  const rootRef = useRef<HTMLDivElement>(null);
  const content = useMemo(() => (hasLinks ? renderWithLinks(text) : text), [text, hasLinks]);
  const reportRendered = useEffectEvent((_text: string) => {
    if (rootRef.current) props.onRendered?.(rootRef.current);
  });
  useLayoutEffect(() => reportRendered(text), [text]);

  function handleClick(event: MouseEvent) {
    const link = event.target instanceof Element ? event.target.closest('a') : null;
    if (!link || event.button > 1) return;
    event.preventDefault();
    const url = normalizeUrl(link.getAttribute('href') ?? undefined);
    if (url) props.onLinkClick?.(url);
  }

  return (
    <Text
      ref={rootRef}
      data-mail-body="text"
      style={{ userSelect: disableBodySelection ? 'none' : 'text' }}
      onClick={handleClick}
      onAuxClick={handleClick}
      onCopy={(event) => disableBodySelection && event.preventDefault()}
    >
      {content}
    </Text>
  );
}
