import type { NavItemIdentity } from 'corvane-core-sdk';
import { MailNavType } from 'corvane-interface';
import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useNavigation } from '../shared/useNavigation.ts';
import { buildNavigationTree, type TreeLabels } from './model/buildNavigationTree.ts';
import { resolveNavigationSelection } from './model/resolveNavigationSelection.ts';
import { getSystemItemLabels } from './model/systemItemLabels.ts';
import {
  createOccurrenceId,
  type FunctionId,
  getAncestorIds,
  type NavigationTreeModel,
  type NavigationTreeNode,
  treeSections,
} from './model/treeNode.ts';
import { useClearNewMailNotification } from './newMailDots.ts';
import type { ExpansionSlot } from './tree/restoreCache.ts';
import type { TreeSelection } from './tree/selectionProjection.ts';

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

function useTreeModel(openers: Record<FunctionId, unknown>) {
  const { t } = useTranslation();
  const { navigationData } = useNavigation();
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
      items: getSystemItemLabels((key) => t(key)),
      functions: { searchAttachment, largeAttachment, mailAudit },
    }),
    [t, searchAttachment, largeAttachment, mailAudit],
  );

  const rendered = useRef<NavigationTreeModel>(undefined);
  const model = useMemo(
    () => buildNavigationTree(navigationData, labels, rendered.current),
    [navigationData, labels],
  );
  useLayoutEffect(() => {
    rendered.current = model;
  }, [model]);
  return { model, navigationData };
}

/** The namespace keeps an account and an imported mailbox with equal ids apart. */
export function useExpansion(slot: ExpansionSlot, keyNamespace: 'account' | 'pst') {
  const [restored] = useState(() => slot.read(keyNamespace));
  const [expandedKeys, setExpandedKeys] = useState<ReadonlySet<string>>(
    () => restored ?? new Set(treeSections.map((section) => createOccurrenceId(section))),
  );
  useEffect(() => slot.write(keyNamespace, expandedKeys), [slot, keyNamespace, expandedKeys]);

  const setExpanded = useCallback(
    (occurrenceId: string, isExpanded: boolean) =>
      setExpandedKeys((keys) => {
        if (keys.has(occurrenceId) === isExpanded) return keys;
        const next = new Set(keys);
        if (!next.delete(occurrenceId)) next.add(occurrenceId);
        return next;
      }),
    [],
  );
  return { expandedKeys, setExpanded, isRestored: restored !== undefined };
}

/** One mailbox's tree with its expansion and selection, and what activating a row does. */
export function useMailNavigationController(options: MailNavigationControllerOptions) {
  const { selectedNavType: type, selectedNavId: id } = options;
  const openers = {
    searchAttachment: options.onSearchAttachments,
    largeAttachment: options.onOpenFileTransferStation,
    mailAudit: options.onOpenMailAudit,
  };
  const { model, navigationData } = useTreeModel(openers);
  const { expandedKeys, setExpanded, isRestored } = useExpansion(options.expansionSlot, 'account');
  const clearNewMailNotification = useClearNewMailNotification();
  const [activatedId, setActivatedId] = useState<string>();

  const selection = useMemo<TreeSelection>(() => {
    const target = type && id !== undefined ? { type, id } : undefined;
    const resolved = resolveNavigationSelection(model, target);
    const current = [...resolved.currentOccurrenceIds];
    // Of two rows for the same target, the one that was clicked; at first, the favourite.
    const highlightedOccurrenceId = current.find((one) => one === activatedId) ?? current.at(-1);
    return { ...resolved, highlightedOccurrenceId };
  }, [model, type, id, activatedId]);

  // After a start, the folder that the tab was restored with may be deep inside the tree.
  const [isRevealed, setIsRevealed] = useState(isRestored);
  if (!isRevealed && !navigationData.isLoading) {
    setIsRevealed(true);
    for (const ancestorId of getAncestorIds(model, selection.highlightedOccurrenceId ?? '')) {
      setExpanded(ancestorId, true);
    }
  }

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
