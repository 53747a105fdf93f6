import { createUserIsolatedStorage } from 'corvane-utils/dom';
import { useUserSetting } from '#web/hooks/index.ts';
import {
  isSearchHistoryItem,
  type SearchHistoryItem,
  trimAndSortHistoryItems,
} from '#web/service/search/index.ts';

const storedKey = 'searchHistory';

/** The user's recent searches on this device, newest first. Undefined until the user is known. */
export function useSearchHistory() {
  const userId = useUserSetting('loginEmail');
  if (!userId) return undefined;
  const storage = createUserIsolatedStorage({ userId, appId: 'webmail' });

  function read(): SearchHistoryItem[] {
    const stored = storage.getItem(storedKey);
    const items = stored.isOk() && Array.isArray(stored.value) ? stored.value : [];
    return items.filter(isSearchHistoryItem);
  }

  return {
    read,
    add(value: string): void {
      const history = [
        { type: 'text', value } as const,
        ...read().filter((item) => item.value !== value),
      ];
      storage.setItem(
        storedKey,
        trimAndSortHistoryItems({ history, maxItemPerType: 8, typeOrder: ['text'] }),
      );
    },
    clear: () => void storage.removeItem(storedKey),
  };
}
