import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { MailItemType } from 'corvane-interface';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type ReadToggleProps, useToggleRead } from './useToggleRead.ts';

const Marker = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: grid;
  place-items: center;
  width: 16px;
  height: 16px;
  border-radius: 50%;

  &::before {
    content: '';
    box-sizing: border-box;
    width: 8px;
    height: 8px;
    border-radius: 50%;
  }

  &[data-unread='true']::before {
    background: ${({ theme }) => theme.colorLinkPrimary};
  }

  :is([data-mail-id], [data-session-id]):hover &[data-unread='false']::before,
  &[data-unread='false']:hover::before {
    border: 1px solid ${({ theme }) => theme.colorTextTertiary};
  }
`;

function ReadStatus(props: ReadToggleProps) {
  const toggle = useToggleRead(props);
  return (
    <Marker
      {...toggle}
      type="button"
      // The row's menu has the same command; a tab stop in every row would bury the rest.
      tabIndex={-1}
      aria-label={toggle.title}
      data-unread={!props.isRead}
      onDoubleClick={(event) => event.stopPropagation()}
    />
  );
}

/** The marker of a mail whose state can't be changed. */
export function UnreadDot() {
  const label = useTranslation().t('mail.list.filter.unread');
  return (
    <Marker as="span" role="img" aria-label={label} data-unread style={{ cursor: 'default' }} />
  );
}

type ItemProps = Omit<ReadToggleProps, 'type'>;

export const MailReadStatus = (props: ItemProps) => (
  <ReadStatus {...props} type={MailItemType.mail} />
);

export const SessionReadStatus = (props: ItemProps) => (
  <ReadStatus {...props} type={MailItemType.session} />
);
