import type { Person } from 'corvane-spec';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Line = styled.div`
  display: flex;
  flex: none;
  gap: 8px;
  margin: 0;
  padding: 0 16px 4px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const List = styled.div`
  flex: 1;
  max-height: 160px;
  min-width: 0;
  overflow: auto;
  overflow-wrap: anywhere;
  user-select: text;
`;

/** Names and addresses, one below the other. */
export function RecipientList({ people }: { people: readonly Person[] }) {
  return (
    <List>
      {people.map(({ name, email }) => (
        <div key={email}>
          {name && name !== email ? (
            <>
              <bdi>{name}</bdi> &lt;{email}&gt;
            </>
          ) : (
            email
          )}
        </div>
      ))}
    </List>
  );
}

/** The line that says whom an answer goes to. */
export function ReplyRecipients({ people }: { people: readonly Person[] }) {
  const { t } = useTranslation();
  return (
    <Line>
      {t('compose.label.to')}
      <RecipientList people={people} />
    </Line>
  );
}
