import {
  ControlledMailBoxInput,
  CorVaneButton,
  CorVaneInputDropdown,
  CorVaneInputMenuPanel,
  MailboxesCombobox,
  type MailboxesComboboxProps,
  MailRecipientDetail,
  RecipientSummaryLine,
} from 'corvane-component';
import { mailBoxToPerson } from 'corvane-spec';
import type { MailBoxDisplayItem } from 'corvane-utils';
import { useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneMenuSearchInput } from '#web/components/index.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Recipients';

const people = [
  { name: 'Ada Moreau', addr: 'ada.moreau@firm.example' },
  { name: 'Adam Lindqvist', addr: 'adam.lindqvist@firm.example' },
  { name: 'Adriana Costa', addr: 'adriana.costa@partner.example' },
  { name: 'Badri Rao', addr: 'badri.rao@firm.example' },
  { name: 'R&D <Prototypes>', addr: 'rd@firm.example' },
];

const Person = styled.div`
  line-height: 20px;

  small {
    display: block;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    line-height: 16px;
  }
`;

const suggestion = {
  query: async (keyword: string) =>
    people
      .filter(({ name, addr }) => `${name} ${addr}`.toLowerCase().includes(keyword.toLowerCase()))
      .map((person) => ({
        mailboxes: [person],
        label: (
          <Person>
            {person.name}
            <small>{person.addr}</small>
          </Person>
        ),
      })),
};

function AddressInput() {
  const [text, setText] = useState('');
  const [submitted, setSubmitted] = useState('nobody yet');
  return (
    <div style={{ width: 300 }}>
      <ControlledMailBoxInput
        aria-label="Forward to"
        placeholder="Name or address"
        value={text}
        onChange={setText}
        onSubmit={(mailboxes) => setSubmitted(mailboxes.map(({ addr }) => addr).join(', '))}
        suggestion={suggestion}
      />
      <p>Taken: {submitted}</p>
    </div>
  );
}

const Header = styled.div`
  display: grid;
  grid-template-columns: auto minmax(0, 1fr);
  width: 680px;
  max-width: 100%;

  > * {
    padding: 4px 0;
    border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  }

  > span {
    padding-right: 16px;
    color: ${({ theme }) => theme.colorTextSecondary};
    line-height: 32px;
  }
`;

function RecipientField({
  initial,
  ...others
}: { initial: MailBoxDisplayItem[] } & Partial<MailboxesComboboxProps>) {
  const [mailboxes, setMailboxes] = useState(initial);
  return (
    <MailboxesCombobox
      value={mailboxes}
      onChange={setMailboxes}
      onCopyToClipboard={(text) => navigator.clipboard.writeText(text)}
      suggestion={suggestion}
      {...others}
    />
  );
}

const many = Array.from({ length: 40 }, (_, index) => ({
  name: `Colleague ${index + 1}`,
  addr: `colleague.${index + 1}@firm.example`,
}));

const collapseConfig = {
  maxCollapsedMailboxesCount: 6,
  collapsedSummaryText: {
    renderRemainingText: (count: number) => `${count} more`,
    expandAllText: 'Show all',
  },
};

const received = {
  to: people.map(mailBoxToPerson),
  cc: [{ name: '', email: 'office@partner.example' }],
};

const summary = {
  to: people.map(mailBoxToPerson),
  cc: many.map(mailBoxToPerson),
};
const renderMore = (count: number) => `${count} more`;

const Column = styled.div`
  width: 680px;
  max-width: 100%;
`;

const menu = {
  items: [
    { key: 'read', label: 'Mark as read' },
    {
      key: 'move',
      label: 'Move to',
      children: [
        {
          key: 'search',
          type: 'group' as const,
          label: (
            <CorVaneInputMenuPanel style={{ width: 220 }}>
              <CorVaneMenuSearchInput aria-label="Search folders" placeholder="Search folders" />
            </CorVaneInputMenuPanel>
          ),
        },
        { key: 'archive', label: 'Archive' },
        { key: 'projects', label: 'Projects' },
      ],
    },
  ],
};

export function Section() {
  return (
    <>
      <Specimens title="Recipient field">
        <Specimen label="type, paste, edit, mark with the mouse, drag from one to the other">
          <Header>
            <span>To</span>
            <div>
              <RecipientField
                aria-label="To"
                initial={[...people, { name: '', addr: 'the whole team' }]}
              />
            </div>
            <span>Cc</span>
            <div>
              <RecipientField aria-label="Cc" placeholder="Names or addresses" initial={[]} />
            </div>
            <span>Bcc</span>
            <div>
              <RecipientField aria-label="Bcc" initial={many} collapseConfig={collapseConfig} />
            </div>
          </Header>
        </Specimen>
        <Specimen label="disabled">
          <RecipientField aria-label="Administrators" initial={people.slice(0, 2)} disabled />
        </Specimen>
      </Specimens>
      <Specimens title="Recipients of a received mail">
        <Specimen label="all of them, to be marked and copied">
          <Column>
            <MailRecipientDetail
              {...received}
              toLabel="To:"
              sepToLabel="To each:"
              ccLabel="Cc:"
              bccLabel="Bcc:"
            />
          </Column>
        </Specimen>
        <Specimen label="as many as a line has room for">
          <Column>
            <RecipientSummaryLine {...summary} moreTextRender={renderMore} />
          </Column>
        </Specimen>
      </Specimens>
      <Specimens title="Address input">
        <Specimen label="try “ad”, or paste a list">
          <AddressInput />
        </Specimen>
      </Specimens>
      <Specimens title="Menu with a text field">
        <Specimen label="stays open while one types">
          <CorVaneInputDropdown autoFocus menu={menu} trigger={['click']}>
            <CorVaneButton>More</CorVaneButton>
          </CorVaneInputDropdown>
        </Specimen>
      </Specimens>
    </>
  );
}
