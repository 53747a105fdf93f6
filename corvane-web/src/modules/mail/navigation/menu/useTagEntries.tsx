/*
 * Collects the menu entries that belong to tags, or undefined for other items and unknown tags.
 * Renaming and smart tag editing open dialogs, color uses a panel inside the menu, and removal
 * asks first. The dialogs' holders are returned with the entries, because they must stay mounted
 * after the menu closes.
 */
import { CorVaneInputMenuPanel, useInputMenu } from 'corvane-component';
import { SystemTagIds } from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';
import { TagColorSelect, type TagColorSelectProps } from '#web/components/index.ts';
import { succeeded, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useImportantMailRulesAction } from '../../commands/importantMail/useImportantMailRulesAction.tsx';
import { useNavigation } from '../../shared/useNavigation.ts';
import {
  useChangeTagColorAction,
  useRemoveTagAction,
  useRenameTagActionComposer,
} from '../commands/tagCommands.ts';
import { useNameDialog } from '../commands/useNameDialog.ts';
import { useEditSmartTagModal } from '../tags/useSmartTagModals.ts';
import { commandEntry, type ItemEntries, present, subMenuEntry } from './menuEntries.tsx';
import type { NavItemMenuProps } from './navItemMenuProps.ts';
import { useWithConfirmation } from './useWithConfirmation.ts';

function ColorPanel({ onSelect }: Pick<TagColorSelectProps, 'onSelect'>) {
  const menu = useInputMenu();
  return (
    <CorVaneInputMenuPanel style={{ padding: 4 }}>
      <TagColorSelect
        onSelect={(choice) => {
          // The color is passed on first; closing then depends on there being a menu handle.
          onSelect(choice);
          menu?.close();
        }}
      />
    </CorVaneInputMenuPanel>
  );
}

export function useTagEntries({ navType, navId }: NavItemMenuProps): ItemEntries | undefined {
  const { t } = useTranslation();
  const tag = useNavigation().navigationData.tagsIdMap[navId];
  const withConfirmation = useWithConfirmation();
  const { title: colorTitle, action: changeColor } = useChangeTagColorAction(navId);
  const remove = useRemoveTagAction(navId);
  // Only the action is kept, as the entry has its own title. Its absence hides both renaming and
  // smart tag editing.
  const rename = useRenameTagActionComposer().getAction({ tagId: navId }).action;
  const importantRules = useImportantMailRulesAction();
  const nameDialog = useNameDialog();
  const { enableSmartTags } = useFeatureSet();
  const smartTagEditor = useEditSmartTagModal();
  // Comes after the hooks to keep their order stable. A tag that has left the map gets no entries,
  // and the code below may rely on `tag`.
  if (navType !== MailNavType.Tag || !tag) return undefined;

  // Stays undefined when renaming isn't allowed, so `commandEntry` drops the entry. The new name
  // is submitted through `onSubmit`.
  const openRename =
    rename &&
    (async () => {
      await nameDialog.show({
        title: t('mail.nav.rename.tag'),
        okText: t('misctext.save'),
        initialName: tag.name,
        onSubmit: (name) => rename({ name }),
      });
      // Reported once the dialog's promise resolves, whatever value it resolves to.
      return succeeded;
    });
  const editSmartTag = {
    title: t('mail.tag.smart.edit'),
    // Any resolved value becomes `succeeded`, while a rejection passes on to the caller.
    action: () => smartTagEditor.show({ tag }).then(() => succeeded),
  };
  const confirmedRemove = withConfirmation(remove, {
    title: t('mail.tag.select.delete.title', { tagName: tag.name }),
    content: t('prompt.question.tag.delete'),
  });

  // The smart tag editor needs all three: the feature switched on, a tag marked `ai` and a
  // permitted rename. The rules entry belongs to the important tag alone, and removal sits apart
  // so that the menu can put it last.
  return {
    sections: [
      present(
        commandEntry('rename', { title: t('misctext.rename'), action: openRename }),
        enableSmartTags && tag.ai && rename && commandEntry('editSmartTag', editSmartTag),
        changeColor && subMenuEntry('color', colorTitle, <ColorPanel onSelect={changeColor} />),
        navId === SystemTagIds.important && commandEntry('importantRules', importantRules),
      ),
    ],
    destructive: present(commandEntry('remove', confirmedRemove, true)),
    holders: (
      <>
        {nameDialog.ctxHolder}
        {smartTagEditor.ctxHolder}
        {importantRules.ctxHolder}
      </>
    ),
  };
}
