import { breakLongWords } from 'corvane-spec';
import { convertTextToSegments, normalizeUrl } from 'corvane-utils';
import {
  type ClipboardEvent,
  type MouseEvent,
  useDeferredValue,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
} from 'react';
import { styled } from 'styled-components';
import { copySelection } from '#web/utils/copySelection.ts';

const Text = styled.div`
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: 14px;
  line-height: 1.6;
  white-space: pre-wrap;
  word-break: normal;
  overflow-wrap: anywhere;
  unicode-bidi: plaintext;

  a {
    color: ${({ theme }) => theme.colorLinkPrimary};
    text-decoration: underline;
  }
`;

const lineHeight = 22.4;
const blockLength = 20_000;

/** Laid out only near the window: megabytes of text in one piece freeze the page for half a minute. */
const Block = styled.div`
  content-visibility: auto;
  unicode-bidi: inherit;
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

/** Cuts a long text after line breaks. */
function splitIntoBlocks(text: string): string[] {
  const blocks: string[] = [];
  let start = 0;
  while (start < text.length) {
    const lineBreak = text.indexOf('\n', start + blockLength);
    const end = lineBreak < 0 ? text.length : lineBreak + 1;
    blocks.push(text.slice(start, end));
    start = end;
  }
  return blocks;
}

function TextBlock({ text, hasLinks }: { text: string; hasLinks: boolean }) {
  // Finding the links of a whole log file takes seconds, so the text appears before them.
  const showsLinks = useDeferredValue(hasLinks, false);
  const content = useMemo(() => (showsLinks ? renderWithLinks(text) : text), [text, showsLinks]);
  const height = useMemo(() => text.split('\n').length * lineHeight, [text]);
  return <Block style={{ containIntrinsicHeight: `auto ${height}px` }}>{content}</Block>;
}

function renderText(source: string, hasLinks: boolean) {
  const text = breakLongWords(source);
  const blocks = splitIntoBlocks(text);
  if (blocks.length <= 1) return hasLinks ? renderWithLinks(text) : text;
  // biome-ignore lint/suspicious/noArrayIndexKey: the blocks of a text keep their order.
  return blocks.map((block, index) => <TextBlock key={index} text={block} hasLinks={hasLinks} />);
}

export function PlainTextRenderer(props: PlainTextRendererProps) {
  const { text, enableConvertEmailAndUriToLinks: hasLinks = false, disableBodySelection } = props;
  const rootRef = useRef<HTMLDivElement>(null);
  const content = useMemo(() => renderText(text, hasLinks), [text, hasLinks]);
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

  function handleCopy(event: ClipboardEvent) {
    if (disableBodySelection) event.preventDefault();
    copySelection(event.nativeEvent);
  }

  return (
    <Text
      ref={rootRef}
      data-mail-body="text"
      style={{ userSelect: disableBodySelection ? 'none' : 'text' }}
      onClick={handleClick}
      onAuxClick={handleClick}
      onCopy={handleCopy}
    >
      {content}
    </Text>
  );
}
