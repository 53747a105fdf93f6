/*
 * Supplies the navigation tree with two callbacks, one that draws a row and one that puts its
 * state into words. Group rows become a category title with section actions, while other rows go
 * to NavigationRow with a shared context. The layout mode and the setting for new-mail dots are
 * read here and merged with what the caller passes.
 */
import { RootLevelParentFolderId } from 'corvane-core-sdk';
import { useMemo } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { hasUnreadBelow } from '../model/treeNode.ts';
import { useMailNotificationEnabled } from '../newMailDots.ts';
import type { RowRenderers } from '../tree/TreeItem.tsx';
import { NavCategoryTitle } from './NavCategoryTitle.tsx';
import { NavigationRow, type RowContext } from './NavigationRow.tsx';
import { SectionActions } from './SectionActions.tsx';

export function useRowRenderers({
  size,
  editing,
  menuOccurrence,
  getMenuProps,
  createFolder,
}: Omit<RowContext, 'isLayoutV1' | 'showDots'> & {
  createFolder: (parent: { parentFolderId: string }) => void;
}): RowRenderers {
  const { t } = useTranslation();
  const isLayoutV1 = useFeatureSet().moduleLayoutMode === 'v1';
  const showDots = useMailNotificationEnabled();

  // Both callbacks keep their identity until a dependency changes. A caller that passes a new
  // getMenuProps or createFolder on each render therefore gets new renderers each time.
  return useMemo(() => {
    const context = { size, isLayoutV1, showDots, editing, menuOccurrence, getMenuProps };
    return {
      renderRow(row) {
        if (!row.isGroup) return <NavigationRow row={row} context={context} />;
        // A group shows its dot only while collapsed, because its expanded rows can carry their
        // own.
        const { label, section, hasNewMail } = row.node;
        return (
          <NavCategoryTitle
            text={label}
            size={size}
            leadingControl={row.leadingControl}
            showRedDot={showDots && hasNewMail && !row.isExpanded}
            menu={
              <SectionActions
                section={section}
                isTabStop={row.isRowContentActivated}
                onCreateFolder={() => createFolder({ parentFolderId: RootLevelParentFolderId })}
              />
            }
          />
        );
      },
      describeRow(node, isExpanded) {
        const { count, countType, hasNewMail } = node;
        // A count of 0 or a missing countType gives a falsy value here, which the filter below
        // drops.
        const number = count && countType && t(`mail.nav.count.${countType}`, { number: count });
        const below = !isExpanded && hasUnreadBelow(node) && t('mail.nav.count.unreadBelow');
        const dot = showDots && hasNewMail && t('mail.folder.hasNewMail');
        // A collapsed node with 3 unread mails and more below it gives two phrases joined by the
        // separator. A node with nothing to tell gives undefined instead of an empty description.
        return [number, below, dot].filter(Boolean).join(listSeparator()) || undefined;
      },
    };
  }, [size, isLayoutV1, showDots, editing, menuOccurrence, getMenuProps, createFolder, t]);
}
