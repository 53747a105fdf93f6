import { focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { MailAvatar, MailAvatarV2, MailGroupAvatar } from '#web/components/index.ts';

export const RowHeight = 56;

const Row = styled.div`
  display: flex;
  align-items: center;
  height: ${RowHeight}px;
  margin: 0 8px;
  border-radius: ${({ theme }) => theme.radiusSecondary};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &:has([aria-current], :checked) {
    background: ${({ theme }) => theme.colorPrimary3};
  }

  > label {
    align-self: stretch;
    padding: 0 4px 0 8px;
  }

  > button {
    ${resetNativeButtonCss}
    ${focusRingCss}
    display: grid;
    flex: 1;
    grid-template-columns: auto minmax(0, 1fr);
    align-content: center;
    align-items: center;
    gap: 0 12px;
    height: 100%;
    padding: 0 8px;
    border-radius: inherit;
    outline-offset: -2px;
    text-align: start;
    cursor: default;

    > :first-child,
    > b:last-child {
      grid-row: span 2;
    }
  }

  b,
  small {
    ${textEllipsisCss}
    font-weight: 500;
    line-height: 20px;
  }

  small {
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 400;
  }
`;

export interface ListRowProps {
  isHighlighted?: boolean;
  checkbox?: ReactNode;
  onClick: () => void;
}

/** The list is the tab stop; arrow keys move between its rows. */
export function ListRow(
  props: ListRowProps & { avatar: ReactNode; title: string; tooltip: string; subtitle: string },
) {
  return (
    <Row>
      {props.checkbox}
      <button
        type="button"
        data-row
        tabIndex={-1}
        aria-current={props.isHighlighted || undefined}
        onClick={props.onClick}
      >
        {props.avatar}
        <b title={props.tooltip}>{props.title}</b>
        {props.subtitle && <small>{props.subtitle}</small>}
      </button>
    </Row>
  );
}

export interface ContactItemProps extends ListRowProps {
  name: string;
  email: string;
  avatarAddr?: string;
  /** The row stands for a department's mail group, not for a person. */
  isDepartmentContact?: boolean;
}

export function ContactItem({
  name,
  email,
  avatarAddr,
  isDepartmentContact,
  ...row
}: ContactItemProps) {
  const person = { displayName: name, displayEmail: email };
  let avatar = <MailAvatarV2 {...person} />;
  if (isDepartmentContact) avatar = <MailGroupAvatar />;
  else if (avatarAddr) avatar = <MailAvatar {...person} avatarAddr={avatarAddr} />;
  const title = name || email;
  return <ListRow {...row} avatar={avatar} title={title} tooltip={title} subtitle={email} />;
}
