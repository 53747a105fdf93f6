import { Input } from 'antd';
import { CorVaneButton, CorVaneOverflowTooltipText, useRaceRequest } from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import { type SubmitEvent, useState } from 'react';
import { styled } from 'styled-components';
import type { CommandResult } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ErrorMessage } from '../feedback/ErrorMessage.tsx';
import { SpinLoading } from '../feedback/SpinLoading.tsx';

const Search = styled.form`
  display: flex;
  gap: 8px;
  margin-bottom: 12px;
`;

const Findings = styled.div`
  min-height: 160px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const Items = styled.ul`
  margin: 0;
  padding: 0;
  list-style: none;
`;

const Item = styled.li`
  display: grid;
  grid-template-columns: 1fr auto;
  align-items: center;
  gap: 12px;
  height: 36px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  color: ${({ theme }) => theme.colorTextPrimary};
`;

export interface SharedItem {
  id: string;
  name: string;
}

export interface QueryAndAddSharedItemProps {
  /** Looks up what the user with this email address shares with the user. */
  querySharedItems: (owner: string) => Promise<EitherResult<SharedItem[]>>;
  onAddSharedItem: (params: SharedItem & { owner: string }) => Promise<CommandResult>;
}

/** Finds the calendars or folders that somebody shares, and adds them one by one. */
export function QueryAndAddSharedItem({
  querySharedItems,
  onAddSharedItem,
}: QueryAndAddSharedItemProps) {
  const { t } = useTranslation();
  const [owner, setOwner] = useState('');
  const [found, setFound] = useState<{ owner: string; items?: EitherResult<SharedItem[]> }>();
  const [addingId, setAddingId] = useState<string>();

  const query = useRaceRequest({
    request: querySharedItems,
    callback: (items: EitherResult<SharedItem[]>) =>
      setFound((current) => current && { ...current, items }),
  });
  const search = (event: SubmitEvent) => {
    event.preventDefault();
    const address = owner.trim();
    if (!address) return;
    setFound({ owner: address });
    query(address);
  };
  const add = async (item: SharedItem, itemOwner: string) => {
    setAddingId(item.id);
    try {
      await onAddSharedItem({ ...item, owner: itemOwner });
    } finally {
      setAddingId(undefined);
    }
  };

  const renderFindings = () => {
    if (!found) return null;
    const { owner: itemOwner, items } = found;
    if (!items) return <SpinLoading />;
    if (items.isErr()) {
      const { message, code, traceId } = items.value;
      const text = message ?? t('misctext.loadFailed');
      return <ErrorMessage message={text} code={code} traceId={traceId} t={t} />;
    }
    if (items.value.length === 0) return t('sharedItem.query.none');
    return (
      <Items>
        {items.value.map((item) => (
          <Item key={item.id}>
            <CorVaneOverflowTooltipText>{item.name}</CorVaneOverflowTooltipText>
            <CorVaneButton
              size="small"
              loading={addingId === item.id}
              disabled={addingId !== undefined && addingId !== item.id}
              onClick={() => add(item, itemOwner)}
            >
              {t('misctext.add')}
            </CorVaneButton>
          </Item>
        ))}
      </Items>
    );
  };

  return (
    <>
      <Search onSubmit={search}>
        <Input
          autoFocus
          aria-label={t('sharedItem.query.owner')}
          placeholder={t('sharedItem.query.owner')}
          value={owner}
          onChange={(event) => setOwner(event.target.value)}
        />
        <CorVaneButton htmlType="submit">{t('misctext.search')}</CorVaneButton>
      </Search>
      <Findings aria-live="polite">{renderFindings()}</Findings>
    </>
  );
}
