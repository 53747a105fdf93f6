/*
 * Answers the actions that fold and unfold blocks and their groups. A toggleFold first records the
 * state in the user data and then brings the block's group, if it has one, in line with it. The
 * three group actions leave the user data alone and change just the collapsed flag, through the
 * same helper. Whatever finds no fitting target goes on to the next hook, while a handled action
 * returns the controller without calling it.
 */
import { Element, type Node } from '../model/index.ts';
import { GROUP_COLLAPSED_KEY, type GroupManager, isGroupCollapsed } from './GroupManager.ts';
import type { Action, Plugin } from './Plugin.ts';
import type { UserDataManager } from './UserDataManager.ts';

export const TOGGLE_GROUP_FOLD = 'ostrand:toggleGroupFold';
export const FOLD_GROUP = 'ostrand:foldGroup';
export const EXPAND_GROUP = 'ostrand:expandGroup';
const TOGGLE_FOLD = 'ostrand:toggleFold';

interface GroupPayload {
  key: string;
}

interface FoldPayload {
  node: Node;
  /** The other state, if it isn't given. */
  fold?: boolean;
}

const createGroupAction = (type: string) => (payload: GroupPayload) => ({ type, payload });

/** Folds or unfolds a block for the current user, who finds it that way the next time. */
export const toggleFold = (payload: FoldPayload): Action<FoldPayload> => ({
  type: TOGGLE_FOLD,
  payload,
});

const isToggleFold = (action: Action): action is Action<FoldPayload> => action.type === TOGGLE_FOLD;

/** The other actions fold a group only until the editor closes. */
export const GroupPlugin = {
  actions: {
    toggleFold,
    toggleGroupFold: createGroupAction(TOGGLE_GROUP_FOLD),
    foldGroup: createGroupAction(FOLD_GROUP),
    expandGroup: createGroupAction(EXPAND_GROUP),
  },
  utils: { isGroupCollapsed },
};

export function createFoldingPlugin({
  userData,
  groupManager,
}: {
  userData: UserDataManager;
  groupManager: GroupManager;
}): Plugin {
  const setCollapsed = (key: string, isCollapsed: boolean) => {
    groupManager.mergeGroupData(key, { [GROUP_COLLAPSED_KEY]: isCollapsed });
  };
  return {
    key: 'ostrand:folding',
    models: [],
    onAction(action, controller, next) {
      if (isToggleFold(action)) {
        // The default comes from the user data, not from the group: a block with nothing stored
        // folds, even if a group action has collapsed its group already.
        const { node, fold = !userData.get(node, 'fold') } = action.payload;
        if (!(node instanceof Element)) return next();
        // Unfolding removes the entry instead of storing false, so an open block leaves nothing
        // behind.
        if (fold) userData.set(node, { fold });
        else userData.delete(node, 'fold');
        const group = groupManager.getGroup(node.key);
        if (group && isGroupCollapsed(group) !== fold) setCollapsed(node.key, fold);
        return controller;
      }
      if (![TOGGLE_GROUP_FOLD, FOLD_GROUP, EXPAND_GROUP].includes(action.type)) return next();
      const { key } = action.payload as GroupPayload;
      const group = groupManager.getGroup(key);
      if (!group) return next();
      const isToggled = action.type === TOGGLE_GROUP_FOLD;
      // Fold and expand set a fixed state and can be repeated; only the toggle depends on the
      // present one.
      setCollapsed(key, isToggled ? !isGroupCollapsed(group) : action.type === FOLD_GROUP);
      return controller;
    },
  };
}
