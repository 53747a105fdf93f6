/*
 * Builds a branch of shared folders that is loaded level by level. The top level takes two
 * requests, one for the id of the root folder and one for its subfolders; below that,
 * `renderFolder` passes itself on as `renderChild`, so folders can nest to any depth. `describe`
 * supplies the key, title, click and hover buttons of a folder, and the branch's own node uses it
 * too if the root folder has contacts.
 */
import { GroupIcon } from 'corvane-component';
import type { SharedContactFolder } from 'corvane-request-routes';
import type { IconButtonGroupItem } from '#web/components/index.ts';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useSharedContactApi } from '../data/listHooks.ts';
import { useLookup } from '../data/useLookup.ts';
import {
  LazySelectOptionTreeNode,
  SelectOptionTreeNode,
  type SelectOptionTreeNodeProps,
} from '../departments/SelectOptionTree.tsx';
import { generateNavId, PeopleNavKey } from '../peopleNavigation.ts';

/** The organisation's shared contact folders, as a branch of a `SelectOptionTree`. */
export function SharedFolderNodes({
  rootNode,
  onSharedContactFolderSelected,
  itemActionsRender,
}: {
  /**
   * Spread last onto the branch's top node, so it overrides the props set there.
   */
  rootNode?: Partial<SelectOptionTreeNodeProps>;
  onSharedContactFolderSelected: (folder: { id: string; name: string }) => void;
  itemActionsRender?: (folder: { id: string; hasUsers: boolean }) => IconButtonGroupItem[];
}) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const { getRootSharedFolderId, getSubSharedFolderList } = useSharedContactApi();
  // Needed for the contact count, which decides whether the top node can be chosen like a folder.
  const root = useLookup(peopleSDK.getRootSharedFolder, getRootSharedFolderId).data;

  // A missing contact count is taken as 0, so `hasUsers` is false for such a folder.
  const describe = ({ id, name, contactCount = 0 }: SharedContactFolder) => ({
    nodeKey: generateNavId(PeopleNavKey.SharedContacts, id),
    title: name,
    hoverButtons: itemActionsRender?.({ id, hasUsers: contactCount > 0 }),
    onClick: () => onSharedContactFolderSelected({ id, name }),
  });

  function renderFolder(folder: SharedContactFolder) {
    const { id, childFolderCount } = folder;
    // A missing count of subfolders is treated like 0 and gives a plain node with nothing to
    // expand.
    if (!childFolderCount) return <SelectOptionTreeNode key={id} {...describe(folder)} />;
    return (
      <LazySelectOptionTreeNode
        key={id}
        {...describe(folder)}
        loadChildren={getSubSharedFolderList && (() => getSubSharedFolderList(id))}
        renderChild={renderFolder}
      />
    );
  }

  // Stays undefined unless both requests are available. If the id can't be fetched, the failed
  // result is returned as it is, so the node receives it like a failure of the second request.
  const loadTopLevel =
    getRootSharedFolderId &&
    getSubSharedFolderList &&
    (async () => {
      const rootId = await getRootSharedFolderId();
      return rootId.isErr() ? rootId : getSubSharedFolderList(rootId.value);
    });

  // Replaces the root folder's own name in `describe`, so the node and a click on it both use the
  // translated title.
  const name = t('people.sharedContacts');
  return (
    <LazySelectOptionTreeNode
      nodeKey={PeopleNavKey.SharedContacts}
      title={name}
      icon={<GroupIcon size={16} />}
      {...(root?.contactCount ? describe({ ...root, name }) : {})}
      loadChildren={loadTopLevel}
      renderChild={renderFolder}
      {...rootNode}
    />
  );
}
