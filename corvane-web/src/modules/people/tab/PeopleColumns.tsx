/*
 * Lays out the people tab in three columns and fills the list and detail from the route. Clicks in
 * a list call `navigate`, and the new route comes back as a prop, so the selection is not kept
 * here. The search keyword is the one piece of local state; it belongs to a single list and also
 * influences which detail is shown. Keys on the list and detail make React start afresh when
 * either changes.
 */
import { type ReactNode, useState } from 'react';
import { CentringWrapper, Result } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ModuleLayout, useLayoutColumnWidthSetting } from '#web/layout/index.ts';
import { ContactPages, contactPageIds } from '../contacts/ContactPages.tsx';
import { UnknownTypePeopleDetail, UserTypePeopleDetail } from '../detail/PeopleDetail.tsx';
import { SharedContactDetail } from '../detail/SharedContactDetail.tsx';
import { RecentRecipientList, VipContactList } from '../lists/addressLists.tsx';
import { ContactFolderList } from '../lists/ContactFolderList.tsx';
import { DirectoryList, SharedContactList } from '../lists/organisationLists.tsx';
import { PeopleSearchDetail, PeopleSearchList } from '../lists/PeopleSearchList.tsx';
import { MailGroupList } from '../mailGroups/MailGroupList.tsx';
import { MailGroupPages } from '../mailGroups/MailGroupPages.tsx';
import { generateNavId, type PeopleNavKey } from '../peopleNavigation.ts';
import type { PageProps } from './peopleRoute.ts';

/** Chooses the list and the detail that a route names. */
export function PeopleColumns({
  route,
  navigate,
  navigation,
}: PageProps<PeopleNavKey> & { navigation: ReactNode }) {
  const { t } = useTranslation();
  const widths = useLayoutColumnWidthSetting();
  const { navType, listId, detailId } = route;
  const navId = generateNavId(navType, listId);
  // The keyword is stored with the list it was typed in. When the route moves to another list,
  // setting state during render makes React render again at once, before the children see the old
  // keyword. An effect would let them search the new list for it first.
  const [search, setSearch] = useState({ navId, keyword: '' });
  if (search.navId !== navId) setSearch({ navId, keyword: '' });
  const { keyword } = search;
  // Called without an id, it closes the detail and keeps the list.
  const open = (id?: string) => navigate({ navType, listId, detailId: id });

  function renderList() {
    // These lists identify a person by email address, so `detailId` holds an address here.
    const byAddress = {
      highlightPeopleEmail: detailId,
      onPeopleClick: ({ displayEmail }: { displayEmail: string }) => open(displayEmail),
    };
    if (navType === 'vip-contacts') return <VipContactList {...byAddress} />;
    if (navType === 'recent-recipients') return <RecentRecipientList {...byAddress} />;
    // Tests `route.navType` rather than the destructured `navType`, so that TypeScript narrows
    // `route` itself for the component's props.
    if (route.navType === 'mail-group') {
      return <MailGroupList key={navId} route={route} navigate={navigate} />;
    }
    const list = { listId, detailId, onOpen: open };
    // Leaves out `detailId`, so opening a folder also clears the detail.
    const onFolderClick = (id: string) => navigate({ navType, listId: id });
    return (
      <PeopleSearchList
        key={navId}
        keyword={keyword}
        searchType={navType}
        selectedPeople={detailId}
        onKeywordChange={(typed) => setSearch({ navId, keyword: typed })}
        onPeopleClick={open}
      >
        {navType === 'directory' && <DirectoryList {...list} onFolderClick={onFolderClick} />}
        {navType === 'contacts' && <ContactFolderList {...list} navigate={navigate} />}
        {navType === 'shared-contacts' && (
          <SharedContactList {...list} onFolderClick={onFolderClick} />
        )}
      </PeopleSearchList>
    );
  }

  function renderDetail(id: string) {
    if (route.navType === 'mail-group') {
      return <MailGroupPages key={id} route={route} navigate={navigate} />;
    }
    // The contact forms take precedence over a search: without this check, a keyword left in the
    // search box would replace an open form with a search result's detail.
    const isForm =
      route.navType === 'contacts' && (route.detailExtraInfo || contactPageIds.includes(id));
    // A keyword of spaces alone does not count as a search. The check comes before the checks for
    // single sources, because an id picked from search results is opened by the search's own
    // detail.
    if (keyword.trim() && !isForm) {
      return <PeopleSearchDetail key={id} id={id} searchType={navType} onDeleted={() => open()} />;
    }
    if (route.navType === 'contacts') {
      return <ContactPages key={id} id={id} route={route} navigate={navigate} />;
    }
    if (navType === 'directory') return <UserTypePeopleDetail key={id} email={id} />;
    if (navType === 'shared-contacts') return <SharedContactDetail key={id} id={id} />;
    return <UnknownTypePeopleDetail key={id} email={id} />;
  }

  const hint = navType === 'mail-group' ? 'people.detail.noGroup' : 'people.detail.nobody';
  return (
    <ModuleLayout
      navigation={navigation}
      list={renderList()}
      detail={
        detailId ? (
          renderDetail(detailId)
        ) : (
          <CentringWrapper>
            <Result type="noContent" subTitle={t(hint)} />
          </CentringWrapper>
        )
      }
      navigationWidth={widths.navigationWidth}
      listWidth={widths.listWidth}
      onNavigationWidthChange={widths.updateNavigationWidth}
      onListWidthChange={widths.updateListWidth}
    />
  );
}
