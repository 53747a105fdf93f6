import { LazyTooltipText, textEllipsisCss } from 'corvane-component';
import type { IUserProfile } from 'corvane-core-sdk';
import { convertMailboxToDisplayString } from 'corvane-spec';
import { useState } from 'react';
import { type Components, Virtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';
import { CentringWrapper, CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ListEnd, type ListState, NoRows, useLoadAtEnd } from '../lists/paging.tsx';
import { Loading } from '../tab/paneParts.tsx';
import { useMailGroupMembers } from './mailGroupHooks.ts';

const cellsPerLine = 3;

const Line = styled.div<{ $isEven: boolean }>`
  display: grid;
  grid-template-columns: repeat(${cellsPerLine}, minmax(0, 1fr));
  gap: 16px;
  padding: 0 12px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  background: ${({ theme, $isEven }) => ($isEven ? theme.colorBackgroundSecondary : 'none')};
  line-height: 36px;

  > div {
    ${textEllipsisCss}
  }
`;

function MailGroupMemberRow(props: { members: readonly IUserProfile[]; evenLine: boolean }) {
  return (
    <Line $isEven={props.evenLine}>
      {props.members.map(({ displayEmail: addr, displayName: name }) => (
        <div key={addr}>
          <LazyTooltipText renderTitle={() => convertMailboxToDisplayString({ addr, name })}>
            {name}
          </LazyTooltipText>
        </div>
      ))}
    </Line>
  );
}

const TableLoading = () => (
  <CentringWrapper>
    <Loading />
  </CentringWrapper>
);

const components: Components<unknown, ListState> = {
  Footer: ({ context }) => <ListEnd {...context} />,
};

interface MemberListRequest {
  mailGroupDisplayEmail: string;
  mailGroupDisplayName: string;
}

function MailGroupMemberListModal({
  mailGroupDisplayEmail,
  mailGroupDisplayName,
  isVisible,
  onCancel,
}: MemberListRequest & { isVisible: boolean; onCancel: () => void }) {
  const { t } = useTranslation();
  const { members, ...state } = useMailGroupMembers(mailGroupDisplayEmail);
  const lineCount = Math.ceil(members.length / cellsPerLine);
  const endReached = useLoadAtEnd(lineCount, state);

  function renderMembers() {
    if (lineCount === 0 && state.isLoading) return <TableLoading />;
    if (lineCount === 0) return <NoRows {...state} emptyText={t('contact.mailgroup.noMembers')} />;
    return (
      <Virtuoso<unknown, ListState>
        totalCount={lineCount}
        context={state}
        components={components}
        endReached={endReached}
        itemContent={(line) => (
          <MailGroupMemberRow
            members={members.slice(line * cellsPerLine, (line + 1) * cellsPerLine)}
            evenLine={line % 2 === 0}
          />
        )}
      />
    );
  }

  return (
    <CorVaneModal
      hideFooter
      open={isVisible}
      titleOption={{ title: mailGroupDisplayName, closable: true }}
      onCancel={onCancel}
    >
      <div style={{ height: 360 }}>{renderMembers()}</div>
    </CorVaneModal>
  );
}

export function useMailGroupMemberListModal() {
  const [request, setRequest] = useState<MemberListRequest>();
  const showModal: (request: MemberListRequest) => void = setRequest;
  const mailGroupMemberListModal = request && (
    <MailGroupMemberListModal {...request} isVisible onCancel={() => setRequest(undefined)} />
  );
  return { showModal, mailGroupMemberListModal };
}
