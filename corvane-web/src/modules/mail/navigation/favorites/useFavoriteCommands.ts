import type { NavItemIdentity } from 'corvane-core-sdk';
import { useCoreSDK, useReportOutcome } from '#web/hooks/index.ts';
import { isSameItem } from '../model/treeNode.ts';

const texts = { failureKey: 'mail.nav.favorite.err' } as const;

export function useFavoriteCommands() {
  const navigation = useCoreSDK().mailSDK.getNavigationRM();
  const report = useReportOutcome();
  const isFavorite = (item: NavItemIdentity) =>
    navigation.value.favoriteItems.some((favorite) => isSameItem(favorite, item));

  return {
    isFavorite,
    addFavorite: async (item: NavItemIdentity) => report(await navigation.addFavItem(item), texts),
    onToggleFavorite: async (item: NavItemIdentity) =>
      report(
        await (isFavorite(item) ? navigation.removeFavItem(item) : navigation.addFavItem(item)),
        texts,
      ),
    /** Adds the item first if it isn't a favourite yet. */
    async moveNavFav(placement: NavItemIdentity & { nextFavItem?: NavItemIdentity }) {
      // Both edits show at once, so the row doesn't appear at the end and then jump.
      const adding = isFavorite(placement) ? undefined : navigation.addFavItem(placement);
      const [added, moved] = await Promise.all([adding, navigation.moveFavItem(placement)]);
      return report(added?.isErr() ? added : moved, texts);
    },
  };
}
