import {
  AddFavIcon,
  AddIcon,
  EmailGroupLOutlinedIcon,
  RecentlyUsedLOutlinedIcon,
} from 'corvane-component';
import { ContactsSystemFolderIds } from 'corvane-interface';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { NavigationPrimaryButton } from '#web/components/index.ts';
import {
  useGlobalEnv,
  useIsOrgDirectoryEnable,
  useIsOrgSharedContactsEnable,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useRootSharedFolderId, useSharedContactsFoldersChain } from '../data/organisationHooks.ts';
import { DepartmentNodes, OrgContactRootKey } from '../departments/DepartmentsTree.tsx';
import { RootDepartmentIdSymbol } from '../departments/departmentId.ts';
import { SelectOptionTree, SelectOptionTreeNode } from '../departments/SelectOptionTree.tsx';
import { useDepartmentChain } from '../departments/useDepartmentApi.ts';
import { useContactsNavTree } from '../folders/useContactsNavTree.tsx';
import {
  DefaultListId,
  generateNavId,
  MailGroupListTranslationKeys,
  PeopleMailGroupListId,
  PeopleNavKey,
} from '../peopleNavigation.ts';
import { SharedFolderNodes } from '../picker/SharedFolderNodes.tsx';
import { ContactCreationDetailId, type ModuleRouterState, type PageProps } from './peopleRoute.ts';
import { ExpandedKeysOfNavTree, RememberedExpansion } from './RememberedExpansion.tsx';

const { Directory, SharedContacts, MailGroup, Contacts, VipContacts, RecentRecipients } =
  PeopleNavKey;

const Top = styled.div`
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  gap: 8px;
  padding: 12px 12px 8px;
`;

const Entries = styled.nav`
  flex: 1;
  min-height: 0;
  padding: 0 8px 12px;
  overflow: hidden auto;
`;

/** The node of the shown list, and the nodes above it. */
function useTreePosition({ navType, listId }: ModuleRouterState) {
  const isRoot = listId === DefaultListId;
  const below = (type: PeopleNavKey) => (navType === type && !isRoot ? listId : undefined);
  const { departmentChain } = useDepartmentChain(below(Directory));
  const { foldersChain } = useSharedContactsFoldersChain(below(SharedContacts));
  const isSharedRoot = useRootSharedFolderId() === listId || isRoot;

  if (navType === Directory) {
    const parents = departmentChain.slice(0, -1).map(({ id }) => id);
    const selectedKey = isRoot ? OrgContactRootKey : listId;
    return { selectedKey, revealedKeys: [OrgContactRootKey, ...parents] };
  }
  const parents = foldersChain.slice(0, -1).map(({ id }) => generateNavId(navType, id));
  return {
    selectedKey:
      navType === SharedContacts && isSharedRoot ? navType : generateNavId(navType, listId),
    revealedKeys: [navType, ...parents],
  };
}

export function PeopleNavigation({
  route,
  navigate,
  accountSelector,
}: PageProps<PeopleNavKey> & { accountSelector: ReactNode }) {
  const { t } = useTranslation();
  const hasDirectory = useIsOrgDirectoryEnable();
  const hasSharedContacts = useIsOrgSharedContactsEnable();
  const hasCompanyList = useGlobalEnv('booleanConfig')?.mailgroupCompanyListEnable !== false;
  const position = useTreePosition(route);
  const contacts = useContactsNavTree({ route, navigate });

  const entry = (navType: PeopleNavKey, listId = DefaultListId) => ({
    nodeKey: generateNavId(navType, listId),
    onClick: () => navigate({ navType, listId }),
  });
  const { Manage, Join, Company } = PeopleMailGroupListId;
  const mailGroupLists = hasCompanyList ? [Manage, Join, Company] : [Manage, Join];
  const newContact = {
    navType: Contacts,
    listId: ContactsSystemFolderIds.AllMailContacts,
    detailId: ContactCreationDetailId,
  };

  return (
    <>
      <Top>
        <NavigationPrimaryButton icon={<AddIcon size={16} />} onClick={() => navigate(newContact)}>
          {t('people.contacts.addContact')}
        </NavigationPrimaryButton>
        {accountSelector}
      </Top>
      <Entries aria-label={t('people.picker.sources')}>
        <SelectOptionTree label={t('people.picker.sources')} {...position}>
          <SelectOptionTreeNode
            {...entry(RecentRecipients)}
            title={t('people.contacts.navigation.recent.recipients')}
            icon={<RecentlyUsedLOutlinedIcon size={16} />}
          />
          <SelectOptionTreeNode
            {...entry(VipContacts)}
            title={t('people.contacts.navigation.starred')}
            icon={<AddFavIcon size={16} />}
          />
          <RememberedExpansion name={ExpandedKeysOfNavTree.Contacts}>
            {contacts.nodes}
          </RememberedExpansion>
          {hasDirectory && (
            <RememberedExpansion name={ExpandedKeysOfNavTree.Directory}>
              <DepartmentNodes
                rootNodeName={t('contact.label.org.contact.people')}
                rootNodeDepartmentId={RootDepartmentIdSymbol}
                onDepartmentSelect={({ id }) =>
                  navigate({
                    navType: Directory,
                    listId: id === RootDepartmentIdSymbol ? DefaultListId : id,
                  })
                }
              />
            </RememberedExpansion>
          )}
          {hasSharedContacts && (
            <SharedFolderNodes
              rootNode={{ ...entry(SharedContacts), nodeKey: SharedContacts }}
              onSharedContactFolderSelected={({ id }) =>
                navigate({ navType: SharedContacts, listId: id })
              }
            />
          )}
          {hasDirectory && (
            <RememberedExpansion name={ExpandedKeysOfNavTree.MailGroup}>
              <SelectOptionTreeNode
                defaultExpanded
                nodeKey={MailGroup}
                title={t('people.mailGroups')}
                icon={<EmailGroupLOutlinedIcon size={16} />}
              >
                {mailGroupLists.map((listId) => (
                  <SelectOptionTreeNode
                    key={listId}
                    {...entry(MailGroup, listId)}
                    title={t(MailGroupListTranslationKeys[listId])}
                  />
                ))}
              </SelectOptionTreeNode>
            </RememberedExpansion>
          )}
        </SelectOptionTree>
      </Entries>
      {contacts.ctxHolder}
    </>
  );
}
