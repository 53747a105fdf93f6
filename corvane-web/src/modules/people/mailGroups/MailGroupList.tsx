import { AddIcon, CorVaneButton } from 'corvane-component';
import type { MailGroupListEntry } from 'corvane-request-routes';
import { useState } from 'react';
import { MailGroupAvatar } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useGroupListInfo } from '../data/listHooks.ts';
import { ListRow, type ListRowProps } from '../lists/ContactItem.tsx';
import { RowList } from '../lists/RowList.tsx';
import { MailGroupListTranslationKeys, PeopleMailGroupListId } from '../peopleNavigation.ts';
import { ListHeader, ListSearch } from '../tab/paneParts.tsx';
import { MailGroupCreationDetailId, type PageProps } from '../tab/peopleRoute.ts';
import { useSearchMailGroupList } from './mailGroupHooks.ts';

function MailGroupItem({
  displayName,
  displayEmail,
  memberNumber,
  isHighlighted,
  onClick,
}: ListRowProps & Pick<MailGroupListEntry, 'displayName' | 'displayEmail' | 'memberNumber'>) {
  return (
    <ListRow
      avatar={<MailGroupAvatar />}
      title={memberNumber === undefined ? displayName : `${displayName}(${memberNumber})`}
      tooltip={displayName}
      subtitle={displayEmail}
      isHighlighted={isHighlighted}
      onClick={onClick}
    />
  );
}

export function MailGroupList({ route, navigate }: PageProps<'mail-group'>) {
  const { t } = useTranslation();
  const { navType, listId, detailId } = route;
  const [keyword, setKeyword] = useState('');
  const { dataList: matches, isSearching, ...search } = useSearchMailGroupList(keyword);
  const { mailGroupList, total, ...list } = useGroupListInfo(listId);
  const title = t(isSearching ? 'people.search.results' : MailGroupListTranslationKeys[listId]);
  const create = () =>
    navigate({
      navType,
      listId: PeopleMailGroupListId.Manage,
      detailId: MailGroupCreationDetailId,
    });

  return (
    <>
      <ListSearch label={t('contact.mailgroup.search')} value={keyword} onChange={setKeyword} />
      <ListHeader title={title} total={isSearching ? undefined : total}>
        <CorVaneButton size="small" icon={<AddIcon size={12} />} onClick={create}>
          {t('contact.mailgroup.create')}
        </CorVaneButton>
      </ListHeader>
      <RowList
        key={title}
        {...(isSearching ? search : list)}
        label={title}
        emptyText={t(isSearching ? 'people.picker.noMatches' : 'contact.mailgroup.empty')}
        rows={isSearching ? matches : mailGroupList}
        getKey={({ email }) => email}
        renderRow={(group) => (
          <MailGroupItem
            {...group}
            isHighlighted={group.displayEmail === detailId}
            onClick={() => navigate({ navType, listId, detailId: group.displayEmail })}
          />
        )}
      />
    </>
  );
}
