/*
 * Fills the tag picker with a name field and what fits its content. While the name is empty it
 * lists recommended smart tags, each added with one click. Once something is typed it offers to
 * create a plain tag directly or, where smart tags are enabled, to carry the name and colour over
 * to the smart tag editor. Creating a plain tag closes the panel only on success.
 */
import { AddWithcircleLOutlinedIcon, TagAIOutlinedIcon, useRunningFn } from 'corvane-component';
import { TagColorOptions } from 'corvane-core-sdk/constants';
import { useState } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { handlePickerKey, PickerButton, PickerLabel } from '../../shared/pickerParts.ts';
import { useNavigation } from '../../shared/useNavigation.ts';
import { Panel, PanelTitle, SmartTagList } from './panelParts.tsx';
import { useSystemSmartTags } from './smartTagRequests.ts';
import { TagEditInput } from './TagEditInput.tsx';
import { useTagCreation } from './useTagCreation.ts';

/** Creates a plain or a smart tag from a typed name, and recommends smart tags until one is typed. */
export function SmartTagSelect({
  onOpenSmartTagEditor,
  onClose,
}: {
  onOpenSmartTagEditor: (tag: { name: string; color: string }) => void;
  onClose: () => void;
}) {
  const { t } = useTranslation();
  // A recommended tag counts as added when an existing tag's name equals its title exactly.
  const { tags } = useNavigation().navigationData;
  const { enableSmartTags } = useFeatureSet();
  // A skipped request never gets a result, so its loading flag stays true. That is why isLoading
  // below also checks enableSmartTags.
  const recommended = useSystemSmartTags({ skip: !enableSmartTags });
  const { createTag, createSmartTag } = useTagCreation();
  const [tagName, setTagName] = useState('');
  const [tagColor, setTagColor] = useState<string>(TagColorOptions[1]);
  const typed = { name: tagName, color: tagColor };
  // createTag resolves to undefined after a failure, which leaves the panel open with the typed
  // name for another try.
  const [isCreating, create] = useRunningFn(async () => {
    if (await createTag(typed)) onClose();
  });
  // Both Enter and the button end up here, and a call during a running request does nothing, so
  // one tag isn't created twice. Enter is ignored while an input method is composing, where it
  // confirms the composed text.
  const createOnly = () => isCreating || void create();
  // Typing a name ends the loading state even if the request is still running, because the
  // recommendations are then no longer shown.
  const isLoading = Boolean(enableSmartTags) && recommended.loading && !tagName;

  return (
    <Panel
      aria-busy={isLoading}
      // The recommended tags find their room, so that the panel needn't move when they arrive.
      style={{ minHeight: isLoading ? 240 : undefined }}
      onKeyDown={handlePickerKey}
    >
      <PanelTitle>{t('mail.tag.create')}</PanelTitle>
      <TagEditInput
        {...typed}
        ai={false}
        // What is typed now would be lost when the panel closes.
        readOnly={isCreating}
        style={{ flex: 'none', width: 'auto', margin: '0 8px 4px' }}
        onNameChange={setTagName}
        onColorChange={setTagColor}
        onPressEnter={({ nativeEvent }) => nativeEvent.isComposing || createOnly()}
      />
      {tagName ? (
        <>
          {enableSmartTags && (
            <PickerButton onClick={() => onOpenSmartTagEditor(typed)}>
              <TagAIOutlinedIcon size={16} />
              <PickerLabel>{t('mail.tag.create.and.auto.mark')}</PickerLabel>
            </PickerButton>
          )}
          <PickerButton aria-busy={isCreating} onClick={createOnly}>
            <AddWithcircleLOutlinedIcon size={16} />
            <PickerLabel>{t('mail.tag.create.only')}</PickerLabel>
          </PickerButton>
        </>
      ) : (
        <SmartTagList
          list={recommended}
          isAdded={({ title }) => tags.some(({ name }) => name === title)}
          onAdd={createSmartTag}
        />
      )}
    </Panel>
  );
}
