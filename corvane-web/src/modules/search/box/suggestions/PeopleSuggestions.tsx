import type { PeopleProfile } from 'corvane-request-routes';
import { MailAvatarV2 } from '#web/components/index.ts';
import {
  type CoreSDK,
  type PeopleListReference,
  useCoreSDK,
  useIsOrgSharedContactsEnable,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { peopleTabConfig } from '#web/modules/people/index.ts';
import { useKeywordModel } from './suggestionHooks.ts';
import {
  inOrder,
  LesserText,
  MainText,
  Marked,
  Suggestion,
  SuggestionGroup,
  type SuggestionTabProps,
  TabView,
} from './suggestionParts.tsx';

type FoundPerson = Pick<
  PeopleProfile,
  'email' | 'displayEmail' | 'displayName' | 'departmentId' | 'id'
>;

interface PersonTarget extends Pick<FoundPerson, 'email' | 'id'> {
  peopleNavType: PeopleListReference['navType'];
  departmentId: string;
}

const groups = [
  { key: 'directory', peopleNavType: 'directory', defaultListId: '0' },
  { key: 'sharedContact', peopleNavType: 'shared-contacts', defaultListId: '0' },
  { key: 'personalContact', peopleNavType: 'contacts', defaultListId: '0' },
  { key: 'mailGroup', peopleNavType: 'mail-group', defaultListId: 'company' },
] as const;

const findPeople = ({ peopleSDK }: CoreSDK, keyword: string) =>
  peopleSDK.getSearchPeopleRM({
    keyword,
    searchPeopleTypeList: ['directory', 'personalContact', 'mailGroup'],
  });

const findSharedContacts = ({ peopleSDK }: CoreSDK, keyword: string) =>
  peopleSDK.searchSharedContactListRM(keyword);

function PeopleItem({ user, keyword }: { user: FoundPerson; keyword: string }) {
  const { displayName, displayEmail } = user;
  return (
    <>
      <MailAvatarV2 size={24} displayName={displayName} displayEmail={displayEmail} />
      <MainText>
        <Marked text={displayName} keyword={keyword} />{' '}
        <LesserText>
          <Marked text={displayEmail} keyword={keyword} />
        </LesserText>
      </MainText>
    </>
  );
}

function usePeopleTabElement(keyword: string, onItemClick: (target: PersonTarget) => void) {
  const { t } = useTranslation();
  const people = useKeywordModel(keyword, findPeople);
  const shared = useKeywordModel(useIsOrgSharedContactsEnable() ? keyword : '', findSharedContacts);
  const found: Partial<Record<(typeof groups)[number]['key'], FoundPerson[]>> = {
    ...people?.searchResult,
    sharedContact: shared?.entries.map(({ id, email, name, folderId }) => ({
      id,
      email,
      departmentId: folderId,
      displayEmail: email,
      displayName: name || email,
    })),
  };
  return {
    peopleTabElement: inOrder(
      groups.map(({ key, peopleNavType, defaultListId }) => ({
        isLoading: Boolean((key === 'sharedContact' ? shared : people)?.isLoading),
        node: (
          <SuggestionGroup key={key} titled label={t(`search.group.${key}`)}>
            {found[key]?.map((user) => {
              const { email, id, departmentId = defaultListId } = user;
              return (
                <Suggestion
                  key={id ?? email}
                  onChoose={() => onItemClick({ email, id, departmentId, peopleNavType })}
                >
                  <PeopleItem user={user} keyword={keyword} />
                </Suggestion>
              );
            })}
          </SuggestionGroup>
        ),
      })),
    ),
    loading: Boolean(people?.isLoading || shared?.isLoading),
    total: Object.values(people?.searchResult ?? {}).flat().length + (shared?.total ?? 0),
    error: people?.error ?? shared?.error,
  };
}

export function PeopleSuggestions({ query }: SuggestionTabProps) {
  const { accountId } = useCoreSDK();
  function openPerson({ email, id, departmentId: listId, peopleNavType: navType }: PersonTarget) {
    const isContact = navType === 'contacts' || navType === 'shared-contacts';
    peopleTabConfig.showTab({
      state: { accountId, navType, listId, detailId: isContact ? id : email },
    });
  }
  const { peopleTabElement, loading, total, error } = usePeopleTabElement(query, openPerson);
  return (
    <TabView isEmpty={total === 0} isLoading={!query || loading} error={error}>
      {peopleTabElement}
    </TabView>
  );
}
