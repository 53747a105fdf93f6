import { convertMailboxToDisplayString } from 'corvane-spec';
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
  recipients: readonly { name: string; email: string }[];
  style?: CSSProperties;
  /** Renders one recipient in place of its name and address. */
  mailBoxLabelRender?: (mailbox: MailBoxDisplayItem) => ReactNode;
}

/** Recipients as text: whoever marks some of them copies them in a form that can be pasted again. */
export function CopyableRecipientsList({
  recipients,
  style,
  mailBoxLabelRender = renderLabel,
}: CopyableRecipientsListProps) {
  const copy = (event: ClipboardEvent<HTMLDivElement>) => {
    const selection = document.getSelection();
    const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
    if (!range || !event.currentTarget.contains(range.commonAncestorContainer)) return;
    const nodes = getIntersectingNodes(range);
    const covered = [...event.currentTarget.children].flatMap((label, index) => {
      const recipient = nodes.has(label) ? recipients[index] : undefined;
      const markedText = recipient && getMarkedText(label, range);
      return markedText ? { recipient, isWhole: markedText === label.textContent.trim() } : [];
    });
    // A part of one name or address is copied as it stands.
    if (covered.length === 0 || (covered.length === 1 && !covered[0]?.isWhole)) return;
    const mailboxes = covered.map(({ recipient: { name, email } }) => ({ name, addr: email }));
    event.clipboardData.setData(
      'text/plain',
      mailboxes.map(convertMailboxToDisplayString).join(','),
    );
    event.preventDefault();
  };

  return (
    <List style={style} onCopy={copy}>
      {recipients.map(({ name, email }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a header may name the same address twice.
        <Fragment key={index}>
          <Label>{mailBoxLabelRender({ addr: email, name })}</Label>{' '}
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
