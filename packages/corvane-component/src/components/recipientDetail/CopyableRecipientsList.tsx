import { convertMailboxToDisplayString, type Person } from 'corvane-spec';
import type { MailBoxDisplayItem } from 'corvane-utils';
import { type ClipboardEvent, type CSSProperties, Fragment, type ReactNode } from 'react';
import { styled } from 'styled-components';
import { getIntersectingNodes } from './getIntersectingNodes.ts';

const List = styled.div`
  min-width: 0;
  color: ${({ theme }) => theme.colorTextPrimary};
  line-height: 24px;
  overflow-wrap: anywhere;
`;

const Label = styled.span`
  display: inline-block;
  max-width: 100%;
  margin-right: 8px;

  small {
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: inherit;
  }
`;

export interface CopyableRecipientsListProps {
  recipients: readonly Person[];
  style?: CSSProperties;
  /** Renders one recipient in place of its name and address. */
  mailBoxLabelRender?: (mailbox: MailBoxDisplayItem) => ReactNode;
}

/** Copies the recipients marked inside an element, in a form that can be pasted again. */
export function copyMarkedRecipients(event: ClipboardEvent<HTMLElement>) {
  const selection = document.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  if (!range || !event.currentTarget.contains(range.commonAncestorContainer)) return;
  const nodes = getIntersectingNodes(range);
  const labels = event.currentTarget.querySelectorAll<HTMLElement>('[data-recipient]');
  const covered = [...labels].flatMap((label) => {
    const markedText = nodes.has(label) && getMarkedText(label, range);
    const isWhole = markedText === label.textContent.trim();
    return markedText ? { text: label.dataset.recipient, isWhole } : [];
  });
  // A part of one name or address is copied as it stands.
  if (covered.length === 0 || (covered.length === 1 && !covered[0]?.isWhole)) return;
  event.clipboardData.setData('text/plain', covered.map(({ text }) => text).join(','));
  event.preventDefault();
}

/** Recipients as text that can be marked and copied. */
export function CopyableRecipientsList({
  recipients,
  style,
  mailBoxLabelRender = renderLabel,
}: CopyableRecipientsListProps) {
  return (
    <List style={style} onCopy={copyMarkedRecipients}>
      {recipients.map(({ name, email }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a header may name the same address twice.
        <Fragment key={index}>
          <Label data-recipient={convertMailboxToDisplayString({ addr: email, name })}>
            {mailBoxLabelRender({ addr: email, name })}
          </Label>{' '}
        </Fragment>
      ))}
    </List>
  );
}

function renderLabel({ addr, name }: MailBoxDisplayItem) {
  return name ? (
    <>
      {name} <small>{`<${addr}>`}</small>
    </>
  ) : (
    addr
  );
}

/** The text that a range marks inside an element. */
function getMarkedText(element: Element, range: Range): string {
  const part = range.cloneRange();
  if (!element.contains(range.startContainer)) part.setStart(element, 0);
  if (!element.contains(range.endContainer)) part.setEnd(element, element.childNodes.length);
  return part.toString().trim();
}
