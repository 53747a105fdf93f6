/*
 * Turns the groups of an aggregation into list groups and keeps them in step with moves, read
 * marks and reloads. `readAggregation` refreshes `infos`, `loadMore` creates or extends the model
 * of a group, and each change ends in `publish`, which rebuilds the whole state from `infos`, the
 * models and the local sets. The state published last is also an input, since mails that were read
 * are put back where they stood. A group whose count disagrees with the aggregation is marked as
 * outdated and reloads once it is in view.
 */
import type { MailListQueryParams, QueryMailListReactiveModel } from 'corvane-core-sdk';
import { observable } from 'corvane-utils';
import type { CoreSDK } from '#web/hooks/index.ts';
import type { GroupDefinition, GroupInfo } from './groupDefinitions.ts';
import { type GroupSource, loadingGroups } from './groupSource.ts';
import {
  createRecipientRow,
  getItemId,
  type ListGroup,
  type ListItem,
  type MailRowData,
  messageToRow,
} from './listItems.ts';
import { collectReadMails, putBack } from './retainedMails.ts';

/** The groups of a sorted list: one aggregation, then a list model for each group that is shown. */
export function createSortedGroups(
  { mailSDK, eventBus }: Pick<CoreSDK, 'mailSDK' | 'eventBus'>,
  query: MailListQueryParams,
  { convertSdkGroupsToGroupInfo, maxGroupCount, ...aggregation }: GroupDefinition,
  pageSize: number,
): GroupSource {
  const state = observable(loadingGroups);
  const aggregationModel = mailSDK.getQueryMailAggregationsRM({ query, ...aggregation });
  // Filled by the first `loadMore` of a group and kept until the end, so a group that leaves the
  // aggregation and returns finds its rows again.
  const models = new Map<string, { model: QueryMailListReactiveModel; unsubscribe: () => void }>();
  const collapsedKeys = new Set<string>();
  const rowsByGroup = new Map<string, typeof messageToRow>();
  /** The search index lags behind a move, but the moved mail must leave the list at once. */
  const movedMailIds = new Set<string>();
  /** Groups that have gained or lost mail. They reload when they are in view. */
  const outdatedKeys = new Set<string>();
  let keysInView: readonly string[] = [];
  // Replaced only by an aggregation without an error, so a failed reload leaves the groups on
  // screen.
  let infos: GroupInfo[] = [];
  /** Read while the list shows unread mail, or the reverse. They stay until the user reloads. */
  let readMails: readonly MailRowData[] = [];

  function getRowConverter(key: string) {
    // Only groups by recipient need rows of their own. Their converter is kept, so each publish
    // uses the same function for a group.
    if (aggregation.aggregationOption.field !== 'toEmail') return messageToRow;
    const toRow = rowsByGroup.get(key) ?? createRecipientRow(key);
    rowsByGroup.set(key, toRow);
    return toRow;
  }

  function toGroup({ key, label, total }: GroupInfo): ListGroup<ListItem> {
    const group = { key, label, collapsed: collapsedKeys.has(key) };
    const value = models.get(key)?.model.value;
    if (!value) return { ...group, items: [], total, hasMore: true, isLoadingMore: false };
    const { mailList, total: listedTotal = total, ...loadState } = value;
    const items = mailList
      .filter(({ mailId }) => !movedMailIds.has(mailId))
      .map(getRowConverter(key));
    // Hidden mails are taken off the total: with 12 in total, 5 loaded and 1 of them moved, it is
    // 12 - 5 + 4 = 11.
    return { ...group, ...loadState, items, total: listedTotal - mailList.length + items.length };
  }

  function withReadMails(groups: ListGroup<ListItem>[]): ListGroup<ListItem>[] {
    if (readMails.length === 0) return groups;
    const readMailById = new Map(readMails.map((mail) => [mail.mailId, mail]));
    const keep = (item: ListItem) => readMailById.get(getItemId(item));
    // The state still holds the previous list here, because `publish` sets the new one only after
    // this function returns.
    const before = state.getValue().groups.filter(({ items }) => items.some(keep));
    const beforeByKey = new Map(before.map((group) => [group.key, group]));
    // A group whose last mail was read is missing from `groups`. It returns as an empty one with
    // nothing to load, and the step below fills it.
    const all = putBack(
      groups,
      state.getValue().groups,
      ({ key }) => key,
      (group) =>
        beforeByKey.has(group.key) ? { ...group, items: [], total: 0, hasMore: false } : undefined,
    );
    return all.map((group) => {
      const shown = beforeByKey.get(group.key);
      if (!shown) return group;
      const items = putBack(group.items, shown.items, getItemId, keep);
      const { total = 0 } = group;
      // The total grows by the rows put back: a total of 3 with 2 rows that become 3 gives 4.
      return { ...group, items, total: total + items.length - group.items.length };
    });
  }

  function publish() {
    const { isLoading, error, total } = aggregationModel.value;
    // Drops groups with no rows and nothing to load, for example when all their mails were moved.
    // This comes before the read mails, which may bring a group back.
    const groups = infos.map(toGroup).filter((group) => group.hasMore || group.items.length > 0);
    state.setValue({
      groups: withReadMails(groups),
      total,
      maxGroupCount: infos.length === maxGroupCount ? maxGroupCount : undefined,
      isLoadingGroups: isLoading,
      loadingGroupsError: error,
    });
  }

  function reloadLoadedPages(model: QueryMailListReactiveModel) {
    const { mailList, loadingMoreError } = model.value;
    // Asks for as many pages as are loaded, so the list does not shrink: 45 mails at 20 a page
    // need 3. An empty list still needs one.
    const pages = Math.max(1, Math.ceil(mailList.length / pageSize));
    // A retry replaces the error by the loading rows at once.
    return model.reload({ pages, isSilence: !loadingMoreError || mailList.length > 0 });
  }

  function reloadOutdatedGroups() {
    for (const key of keysInView) {
      // `delete` returns whether the key was marked, so each mark causes one reload at most.
      const model = outdatedKeys.delete(key) ? models.get(key)?.model : undefined;
      if (model) void reloadLoadedPages(model);
    }
  }

  /** A group's size without the mails that it still lists but that no longer match the query. */
  function countMatching(key: string): number | undefined {
    const { total, mailList = [] } = models.get(key)?.model.value ?? {};
    const { hasRead } = query;
    const gone = mailList.filter(
      ({ mailId, isRead = false }) =>
        movedMailIds.has(mailId) || (hasRead !== undefined && isRead !== hasRead),
    );
    // With a total of 8 and one moved and one read mail in an unread list, this gives 6. An
    // aggregation that also says 6 needs no reload. Without a model the result is undefined, and
    // the group is not marked.
    return total && total - gone.length;
  }

  function readAggregation() {
    const { error, groups } = aggregationModel.value;
    if (!error) infos = convertSdkGroupsToGroupInfo(groups);
    for (const { key, total } of infos) {
      const listedTotal = countMatching(key);
      if (listedTotal !== undefined && listedTotal !== total) outdatedKeys.add(key);
    }
    publish();
    reloadOutdatedGroups();
  }

  const subscriptions = [
    aggregationModel.onUpdate(readAggregation),
    eventBus.on('MailFolderIdUpdate', ({ type, ids }) => {
      if (type !== 'mail') return;
      for (const id of ids) movedMailIds.add(id);
      publish();
    }),
  ];
  if (query.hasRead !== undefined) {
    // A function, so that the rows are looked up when an event comes and not at the time of
    // subscribing.
    const getListed = () => state.getValue().groups.flatMap(({ items }) => items);
    subscriptions.push(
      collectReadMails(eventBus, getListed, (change) => {
        readMails = change(readMails);
        publish();
      }),
    );
  }
  readAggregation();

  return {
    state,
    loadMore(key) {
      const group = state.getValue().groups.find((one) => one.key === key);
      const info = infos.find((one) => one.key === key);
      // A collapsed, finished or unknown group loads nothing.
      if (!group?.hasMore || group.collapsed || !info) return;
      const existing = models.get(key)?.model;
      if (existing) return void existing.loadNextPage();
      const { queryKql, sortProperties } = info;
      const model = mailSDK.getQueryMailListRM({ query: queryKql, sortProperties, pageSize });
      models.set(key, { model, unsubscribe: model.onUpdate(publish) });
      publish();
    },
    async reload() {
      // Cleared before the requests start, so that no update during the reload puts the read mails
      // back.
      readMails = [];
      await Promise.all([
        aggregationModel.reload(),
        ...[...models.values()].map(({ model }) => reloadLoadedPages(model)),
      ]);
    },
    setCollapsed(key, collapsed) {
      collapsedKeys[collapsed ? 'add' : 'delete'](key);
      publish();
    },
    toggleAll() {
      // A mix of open and collapsed groups collapses them all first. Only the next call opens
      // them.
      if (infos.every(({ key }) => collapsedKeys.has(key))) collapsedKeys.clear();
      else for (const { key } of infos) collapsedKeys.add(key);
      publish();
    },
    setGroupsInView(keys) {
      keysInView = keys;
      // Models out of view are held, and outdated groups that have just come into view reload
      // below.
      for (const [key, { model }] of models) model.setHeld(!keys.includes(key));
      reloadOutdatedGroups();
    },
    dispose() {
      for (const unsubscribe of subscriptions) unsubscribe();
      for (const { unsubscribe } of models.values()) unsubscribe();
    },
  };
}
