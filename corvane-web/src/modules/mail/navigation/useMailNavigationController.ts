/*
 * Turns the mail account's navigation data into a tree and decides what a click on one of its rows
 * does. Data runs from the navigation context and the translated labels into a tree model, then
 * into the tree state, which adds expansion and selection. Activation runs the other way: a row
 * either calls its opener or expands, is marked as activated and is reported through
 * onNavItemClick. Built trees sit in a module-level cache keyed by the navigation value, so
 * remounting with the same data, `t` and function labels needs no rebuild.
 */
import type { NavItemIdentity, NavigationValue } from 'corvane-core-sdk';
import { MailNavType } from 'corvane-interface';
import type { TFunction } from 'i18next';
import { useLayoutEffect, useMemo, useRef } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isShallowEqual } from '#web/utils/isShallowEqual.ts';
import { useNavigation } from '../shared/useNavigation.ts';
import { buildNavigationTree, type TreeLabels } from './model/buildNavigationTree.ts';
import type { FunctionLabels } from './model/nodeBuilders.ts';
import { getSystemItemLabels } from './model/systemItemLabels.ts';
import type { FunctionId, NavigationTreeModel, NavigationTreeNode } from './model/treeNode.ts';
import { useClearNewMailNotification } from './newMailDots.ts';
import type { ExpansionSlot } from './tree/restoreCache.ts';
import { useTreeState } from './tree/useTreeState.ts';

export interface MailNavigationControllerOptions {
  /** Absent while the tab shows another mailbox. */
  selectedNavType?: MailNavType;
  selectedNavId?: string;
  onNavItemClick: (target: NavItemIdentity) => void;
  /** A function without its opener isn't listed. */
  onSearchAttachments?: () => void;
  onOpenFileTransferStation?: () => void;
  onOpenMailAudit?: () => void;
  expansionSlot: ExpansionSlot;
}

/** They outlive the sidebar, which is unmounted while its column is collapsed. */
const builtTrees = new WeakMap<
  NavigationValue,
  { t: TFunction; functions: FunctionLabels; model: NavigationTreeModel }
>();

/**
 * Takes the openers only to learn which exist. The object is new on each render, so it is reduced
 * to three label strings, and those strings are what the memo below depends on.
 */
function useTreeModel(openers: Record<FunctionId, unknown>) {
  const { t } = useTranslation();
  const { navigationData } = useNavigation();
  // A missing opener gives undefined instead of a text, which is how the tree builder learns that
  // the function is unavailable.
  const label = (id: FunctionId) => (openers[id] ? t(`mail.nav.function.${id}`) : undefined);
  const searchAttachment = label('searchAttachment');
  const largeAttachment = label('largeAttachment');
  const mailAudit = label('mailAudit');
  const labels = useMemo<TreeLabels>(
    () => ({
      sections: {
        favorite: t('mail.nav.section.favorite'),
        folder: t('mail.nav.section.folder'),
        tag: t('mail.nav.section.tag'),
        pop: t('mail.nav.section.pop'),
        function: t('mail.nav.section.function'),
      },
      items: {
        system: getSystemItemLabels((key) => t(key)),
        unnamed: t('misctext.name.none'),
      },
      functions: { searchAttachment, largeAttachment, mailAudit },
    }),
    [t, searchAttachment, largeAttachment, mailAudit],
  );

  // Holds the last committed model, which the next build receives as its previous tree.
  const rendered = useRef<NavigationTreeModel>(undefined);
  const model = useMemo(() => {
    const known = builtTrees.get(navigationData);
    const { functions } = labels;
    // The cached model contains translated texts, so the same navigation data isn't enough: `t`
    // and the function labels must match too. If mailAudit goes from undefined to a text, the
    // comparison fails and the tree is built again.
    if (known?.t === t && isShallowEqual(known.functions, functions)) return known.model;
    const built = buildNavigationTree(navigationData, labels, rendered.current);
    // One entry per navigation value: a build with other labels replaces the earlier one.
    builtTrees.set(navigationData, { t, functions, model: built });
    return built;
  }, [navigationData, labels, t]);
  useLayoutEffect(() => {
    // Written after commit and not during render, so a render that React discards can't become the
    // previous tree of a later build.
    rendered.current = model;
  }, [model]);
  return { model, navigationData };
}

/** One mailbox's tree with its expansion and selection, and what activating a row does. */
export function useMailNavigationController(options: MailNavigationControllerOptions) {
  const openers = {
    searchAttachment: options.onSearchAttachments,
    largeAttachment: options.onOpenFileTransferStation,
    mailAudit: options.onOpenMailAudit,
  };
  const { model, navigationData } = useTreeModel(openers);
  const { expandedKeys, setExpanded, selection, setActivatedId } = useTreeState(
    model,
    { type: options.selectedNavType, id: options.selectedNavId },
    { slot: options.expansionSlot, keyNamespace: 'account' },
  );
  const clearNewMailNotification = useClearNewMailNotification();

  // Function rows come first because they open something without touching selection or expansion.
  // A row with neither a function nor a domain does nothing.
  function activate({ functionId, domain, section, occurrenceId }: NavigationTreeNode) {
    if (functionId) return openers[functionId]?.();
    if (!domain) return;
    const isFolder = domain.type === MailNavType.Folder;
    // Even without children, so that subfolders that arrive later show.
    if (isFolder && section !== 'favorite') setExpanded(occurrenceId, true);
    setActivatedId(occurrenceId);
    options.onNavItemClick(domain);
    if (isFolder) clearNewMailNotification(domain.id);
  }

  return { navigationData, model, selection, expandedKeys, setExpanded, activate };
}
