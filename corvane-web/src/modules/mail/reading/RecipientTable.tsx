/*
 * Styles a table of recipients and renders the cell that shows one person or group. The table has
 * a fixed layout, so long names and addresses are cut off with an ellipsis instead of widening
 * their column.
 */
import { textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';
import { MailAvatar, MailAvatarV2, MailGroupAvatar } from '#web/components/index.ts';

export const RecipientTable = styled.table`
  width: 100%;
  border-collapse: collapse;
  table-layout: fixed;

  th {
    height: 36px;
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 500;
  }

  td {
    height: 52px;
  }

  th,
  td {
    padding: 0 16px 0 0;
    border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
    text-align: start;
  }
`;

const Person = styled.div`
  display: grid;
  grid-template-columns: auto minmax(0, 1fr);
  align-items: center;
  gap: 12px;
  line-height: 18px;

  > div > * {
    ${textEllipsisCss}
    display: block;
  }

  small {
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

export function RecipientCell({
  name,
  email,
  avatar,
  isGroup,
}: {
  name?: string;
  email: string;
  /** The address of the picture, where it is known. */
  avatar?: string;
  isGroup?: boolean;
}) {
  const person = { size: 'm', displayName: name, displayEmail: email } as const;
  // A known picture address selects the avatar that takes it. A group ignores this choice and gets
  // the group avatar.
  const picture = avatar ? (
    <MailAvatar {...person} avatarAddr={avatar} />
  ) : (
    <MailAvatarV2 {...person} />
  );
  // The address is shown in place of a missing name, and as a second line only if it differs from
  // the name. The name is isolated with `bdi`, so that right-to-left text does not reorder what
  // surrounds it.
  return (
    <td>
      <Person>
        {isGroup ? <MailGroupAvatar size="m" /> : picture}
        <div title={email}>
          <bdi>{name || email}</bdi>
          {name && name !== email && <small>{email}</small>}
        </div>
      </Person>
    </td>
  );
}
