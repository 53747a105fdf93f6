import {
  CheckCircleFilledIcon,
  FollowLFilledIcon,
  FollowLOutlinedIcon,
  MarkCheckedIcon,
  MarkIcon,
  TagsLOutlinedIcon,
} from 'corvane-component';
import { SystemFlagIds, SystemTagIds } from 'corvane-core-sdk/constants';
import { MailChangeTagActionType, type MailItemType } from 'corvane-interface';
import { type MouseEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { autoLogTarget } from '#web/service/tracking/index.ts';
import { canChange } from '../../commands/actionTarget.ts';
import {
  useBatchClearMatterAction,
  useChangeTagsAction,
  useMarkAction,
} from '../../commands/markCommands.tsx';
import type { MenuAction } from '../../commands/menuAction.ts';
import { TagDropdown } from './TagDropdown.tsx';
import {
  MailMarkTrigger,
  MailToolbarButton,
  MailToolbarCell,
  toolbarIconSize as size,
} from './toolbarParts.tsx';

export interface MailToolbarItemProps {
  id: string;
  type: MailItemType;
  isRead: boolean;
  folderId?: string;
  tagList: readonly string[];
  /** The toolbar must stay mounted while its popup is open. */
  onPopupOpenChange?: (isOpen: boolean) => void;
}

const { ChangeToImportantMatter, ChangeToFollowUpMatter, ChangeToCompleteMatter } =
  MailChangeTagActionType;

const stopPropagation = (event: MouseEvent) => event.stopPropagation();

const toButtonProps = ({ title, action }: MenuAction) => ({
  title,
  onClick(event: MouseEvent) {
    event.preventDefault();
    event.stopPropagation();
    // The second click of a double click would undo the first, or go on to the next flag.
    if (event.detail <= 1) void action?.();
  },
});

/** The buttons of a row's toolbar. The nodes are null for an item that can't be marked. */
export function useMailToolbarNodes(item: MailToolbarItemProps, isHoverToolbar = false) {
  const { id, type, folderId, tagList, onPopupOpenChange } = item;
  const { t } = useTranslation();
  const input = { target: { type, ids: [id], items: [{ tagList }] }, trait: { folderId } };
  const isImportant = tagList.includes(SystemTagIds.important);
  const toggleImportant = useMarkAction(input, isImportant ? 'removeImportant' : 'markImportant');
  const changeTags = useChangeTagsAction(input);

  // A click steps from no flag to follow-up, to done, and back to none.
  const flagSteps = {
    none: { next: useMarkAction(input, 'markFollowUp'), Icon: MarkIcon, mark: undefined },
    followUp: {
      next: useMarkAction(input, 'markComplete'),
      Icon: MarkCheckedIcon,
      mark: ChangeToFollowUpMatter,
    },
    complete: {
      next: useBatchClearMatterAction(input.target),
      Icon: CheckCircleFilledIcon,
      mark: ChangeToCompleteMatter,
    },
  };
  const flagName = (['followUp', 'complete'] as const).find((name) =>
    tagList.includes(SystemFlagIds[name]),
  );
  const flag = flagSteps[flagName ?? 'none'];

  const tagCell = useRef<HTMLSpanElement>(null);
  const [isTagSelectOpen, setIsTagSelectOpen] = useState(false);
  const notifyPopup = useEffectEvent((isOpen: boolean) => onPopupOpenChange?.(isOpen));
  useEffect(() => {
    if (!isTagSelectOpen) return;
    notifyPopup(true);
    return () => notifyPopup(false);
  }, [isTagSelectOpen]);

  const ImportantIcon = isImportant ? FollowLFilledIcon : FollowLOutlinedIcon;
  const markImportantTriggerNode = (
    <MailToolbarCell
      data-keep-visible={isImportant}
      {...autoLogTarget({
        itemKey: isImportant ? 'mailaction_remove_important' : 'mailaction_important',
      })}
    >
      <MailMarkTrigger data-mark={isImportant ? ChangeToImportantMatter : undefined}>
        <MailToolbarButton
          {...toButtonProps(toggleImportant)}
          icon={<ImportantIcon size={size} />}
        />
      </MailMarkTrigger>
    </MailToolbarCell>
  );

  const changeTagNode = (
    <MailToolbarCell
      ref={tagCell}
      data-keep-visible={isTagSelectOpen && !isHoverToolbar}
      data-popup-open={isTagSelectOpen}
      {...autoLogTarget({ itemKey: 'mail-toolbar-change-tag' })}
    >
      <MailToolbarButton
        title={t('mail.tag.modify.action')}
        aria-haspopup="dialog"
        aria-expanded={isTagSelectOpen}
        icon={<TagsLOutlinedIcon size={size} />}
        onClick={(event) => {
          event.stopPropagation();
          setIsTagSelectOpen(!isTagSelectOpen);
        }}
      />
      {isTagSelectOpen && (
        <TagDropdown
          cell={tagCell}
          selectionKey={id}
          selectedTagIds={tagList}
          onSelect={(tagIds) => void changeTags.action?.({ tagIds })}
          onClose={() => setIsTagSelectOpen(false)}
        />
      )}
    </MailToolbarCell>
  );

  const markMatterTriggerNode = (
    <MailToolbarCell data-keep-visible={flagName !== undefined}>
      <MailMarkTrigger data-mark={flag.mark}>
        <MailToolbarButton {...toButtonProps(flag.next)} icon={<flag.Icon size={size} />} />
      </MailMarkTrigger>
    </MailToolbarCell>
  );

  const canMark = canChange(input.target, input.trait);
  return {
    markImportantTriggerNode: canMark ? markImportantTriggerNode : null,
    changeTagNode: canMark ? changeTagNode : null,
    markMatterTriggerNode: canMark ? markMatterTriggerNode : null,
    handleContainerClick: stopPropagation,
    /** Fetches the tag picker's code, so that it opens at once. */
    handleMouseEnter: () => void import('../tagSelect/MailToolbarTagSelect.tsx'),
  };
}
