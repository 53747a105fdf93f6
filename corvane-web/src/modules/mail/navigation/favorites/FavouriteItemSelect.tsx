/*
 * Shows a picker panel that finds a folder or tag to make a favourite, or creates a smart tag and
 * adds that. One text field serves as both the search and the new tag's name. The 'select' step
 * lists matches and suggestions; choosing to create leads to 'confirm', where the tag's
 * description is typed. Both ways of creating a tag make it first and then add it by the id that
 * comes back. Picking an item or finishing a tag of one's own resets the fields and closes the
 * panel, while adding a suggestion leaves it open.
 */
import { Input } from 'antd';
import { CorVaneButton, TagAIOutlinedIcon, TagsLFilledIcon, useRunningFn } from 'corvane-component';
import type { INavItem, NavigationValue } from 'corvane-core-sdk';
import { DefaultTagColor, SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';
import { foldText } from 'corvane-spec';
import type { TFunction } from 'i18next';
import { use, useEffect, useState } from 'react';
import { styled } from 'styled-components';
import {
  failed,
  succeeded,
  useFeatureSet,
  useFormBackup,
  useTrackUnsavedEdits,
  useUnsavedEdits,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DialogButtons } from '../../shared/DialogButtons.ts';
import { FolderPathText } from '../../shared/folderSelect/FolderSearchResultRow.tsx';
import {
  buildFolderOptions,
  type FolderSearchResult,
  listFolderOptions,
} from '../../shared/folderSelect/folderOptions.ts';
import { getNavTitle } from '../../shared/navTitle.ts';
import {
  handlePickerKey,
  PickerButton,
  PickerHint,
  PickerLabel,
  PickerSearch,
} from '../../shared/pickerParts.ts';
import { useNavigation } from '../../shared/useNavigation.ts';
import { getMailNavIcon } from '../navIcons.ts';
import { OpenPanelContext } from '../openPanelContext.ts';
import { Panel, PanelTitle, SmartTagList } from '../tags/panelParts.tsx';
import { type SuggestedSmartTag, useIntelligentTagSuggestions } from '../tags/smartTagRequests.ts';
import { useTagCreation } from '../tags/useTagCreation.ts';
import { useFavoriteCommands } from './useFavoriteCommands.ts';

/**
 * Applied after the search, so items beyond the first hundred can still be found by typing more of
 * their name.
 */
const MaxListedItems = 100;

const Items = styled.div`
  min-height: 0;
  overflow-y: auto;
`;

interface Candidate extends Pick<FolderSearchResult, 'name' | 'pathSegments'> {
  item: INavItem;
}

/** The folders and tags that aren't favourites yet. */
function listCandidates(navigationData: NavigationValue, t: TFunction): Candidate[] {
  // Favourites are filtered out only at the end, because the folder tree is built from `parentId`
  // links and a favourite may be the parent of a folder that is still a candidate.
  const { folders, foldersIdMap, tags } = navigationData;
  const getName = (navType: MailNavType, navId: string) =>
    getNavTitle({ navType, navId }, navigationData, t);
  const options = buildFolderOptions(
    // One tree for all kinds of folders.
    folders.map(({ id, parentId }) => ({ id, parentId, isSystem: false, isPopAccount: false })),
    (id) => getName(MailNavType.Folder, id),
    { hiddenFolderIds: [SystemFolderIds.hidden, SystemFolderIds.ad] },
  );
  return [
    ...listFolderOptions(options).flatMap(({ id, name, pathSegments }) => {
      // The options carry only ids and text, so the item is looked up again; an id that isn't in
      // the map yields no row.
      const item = foldersIdMap[id];
      return item ? { item, name, pathSegments } : [];
    }),
    ...tags.map((item) => ({ item, name: getName(item.type, item.id), pathSegments: [] })),
  ].filter(({ item }) => !item.isFavorite);
}

/** Adds a folder, a tag, a suggested smart tag or a new smart tag to the favourites. */
export function FavouriteItemSelect({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { navigationData } = useNavigation();
  const { addFavorite } = useFavoriteCommands();
  const { createSmartTag } = useTagCreation();
  const { enableSmartTags } = useFeatureSet();
  const suggestions = useIntelligentTagSuggestions({ skip: !enableSmartTags });
  const [tagName, setTagName] = useState('');
  const [description, setDescription] = useState('');
  const [step, setStep] = useState<'select' | 'confirm'>('select');
  // Maps the title of each suggestion added in this panel to its tag's id. Once created, the tag
  // is among the user's tags, and without this record its row would vanish from the list instead
  // of showing as added.
  const [addedSuggestedTagIds, setAddedSuggestedTagIds] = useState<ReadonlyMap<string, string>>(
    new Map(),
  );
  const { hasText } = use(OpenPanelContext);
  // Tells the surrounding panel whether a description has been typed; spaces alone don't count.
  // The cleanup sets it back to false, so a closed panel leaves no stale value behind.
  useEffect(() => {
    hasText.setValue(description.trim() !== '');
    return () => hasText.setValue(false);
  }, [hasText, description]);
  const edits = useUnsavedEdits();
  useFormBackup({
    id: 'smartTag:favourite',
    edits,
    readContent: () => ({ tagName, description }),
    values: description,
    // Declines the backup if something has already been typed, so that it isn't overwritten. The
    // fields are set directly, since `changeName` would empty the description and go back to
    // 'select'.
    restore(kept) {
      if (tagName || description) return false;
      setTagName(kept.tagName);
      setDescription(kept.description);
      setStep('confirm');
      return true;
    },
  });
  // Only the description counts as unsaved work; a name alone may be no more than a search.
  useTrackUnsavedEdits(description.trim() !== '', { ownEdits: edits });
  const name = tagName.trim();
  const handleAddToFav = (id: string) => addFavorite({ type: MailNavType.Tag, id });
  // Compares names exactly, so an existing "Work" doesn't prevent creating "work". Folders aren't
  // considered.
  const hasTagNamed = (wanted: string) => navigationData.tags.some((tag) => tag.name === wanted);

  // A description belongs to the name it was written for, so editing the name discards it and
  // returns to the list.
  function changeName(text: string) {
    setTagName(text);
    setStep('select');
    setDescription('');
  }

  // Also used by Cancel. `changeName` resets the name, the step and the description in one go, and
  // the kept edits are cleared before the panel closes.
  function closeAndReset() {
    changeName('');
    edits.clear();
    onClose();
  }

  async function addSuggestion(suggestion: SuggestedSmartTag) {
    const tagId = await createSmartTag(suggestion);
    // No id means that no tag was made, so there is nothing to record or add.
    if (tagId === undefined) return;
    // Recorded before the favourite request, because the tag exists from here on even if that
    // request fails. The map is copied, as React skips a state update that passes the same object.
    setAddedSuggestedTagIds((added) => new Map(added).set(suggestion.title, tagId));
    await handleAddToFav(tagId);
  }

  // `isCreating` makes both text fields read-only and shows the button as loading until this
  // settles.
  const [isCreating, createOwnSmartTag] = useRunningFn(async () => {
    // A name of nothing but spaces is empty once trimmed, and creates no tag.
    if (!name) return failed;
    const desc = description.trim();
    const tagId = await createSmartTag({ title: name, desc, color: DefaultTagColor });
    if (tagId === undefined) return failed;
    // `addFavorite` reports its own failure. The message below is about the tag, which exists at
    // this point.
    await handleAddToFav(tagId);
    void message.success(t('mail.tag.create.success'));
    closeAndReset();
    return succeeded;
  });

  function renderItem({ item, ...text }: Candidate) {
    const tag = item.type === MailNavType.Tag ? item : undefined;
    const Icon = getMailNavIcon({ ...item, defaultTagIcon: TagsLFilledIcon });
    return (
      <PickerButton
        key={`${item.type} ${item.id}`}
        onClick={() => {
          // Not awaited: the panel closes at once, and a failure is still reported by the command.
          void addFavorite(item);
          closeAndReset();
        }}
      >
        {Icon && <Icon size={16} style={{ color: tag?.color }} />}
        <FolderPathText {...text} keyword={name} />
      </PickerButton>
    );
  }

  // Both sides go through `foldText`, so the typed text and the item's name are compared in the
  // same form.
  const candidates = listCandidates(navigationData, t)
    .filter((one) => foldText(one.name).includes(foldText(name)))
    .slice(0, MaxListedItems);
  // Hides suggestions whose name the user already has as a tag, except those added here. If
  // "Travel" is added from the list, its tag now exists, but the row stays.
  const offered = suggestions.tags.filter(
    ({ title }) => addedSuggestedTagIds.has(title) || !hasTagNamed(title),
  );

  // The empty hint appears only without smart tags, as the panel otherwise has more to offer than
  // the matches. The create button needs a name that no tag has, and suggestions show only while
  // the search is empty.
  const selectStep = (
    <>
      <Items>{candidates.map(renderItem)}</Items>
      {candidates.length === 0 && !enableSmartTags && (
        <PickerHint role="status">
          {t(name ? 'mail.nav.favorite.noMatch' : 'mail.nav.favorite.empty')}
        </PickerHint>
      )}
      {enableSmartTags && name && !hasTagNamed(name) && (
        <PickerButton onClick={() => setStep('confirm')}>
          <TagAIOutlinedIcon size={16} />
          <PickerLabel>{t('mail.nav.favorite.createSmartTag', { name })}</PickerLabel>
        </PickerButton>
      )}
      {!name && (
        <SmartTagList
          list={{ ...suggestions, tags: offered }}
          isAdded={({ title }) => addedSuggestedTagIds.has(title)}
          onAdd={addSuggestion}
        />
      )}
    </>
  );
  const confirmStep = (
    <>
      <PanelTitle>{t('mail.tag.smart.rule')}</PanelTitle>
      <Input.TextArea
        autoFocus
        readOnly={isCreating}
        rows={3}
        style={{ resize: 'none' }}
        value={description}
        aria-label={t('mail.tag.smart.rule')}
        placeholder={t('mail.tag.smart.rule.placeholder')}
        onChange={({ target }) => setDescription(target.value)}
      />
      <DialogButtons style={{ marginTop: 8 }}>
        <CorVaneButton onClick={closeAndReset}>{t('misctext.cancel')}</CorVaneButton>
        <CorVaneButton type="primary" loading={isCreating} onClick={() => void createOwnSmartTag()}>
          {t('mail.nav.create')}
        </CorVaneButton>
      </DialogButtons>
    </>
  );

  return (
    <Panel onKeyDown={handlePickerKey}>
      <PickerSearch
        autoFocus
        // What is typed now would be lost when the panel closes.
        readOnly={isCreating}
        value={tagName}
        aria-label={t('mail.nav.favorite.search')}
        placeholder={t('mail.nav.favorite.search')}
        onChange={({ target }) => changeName(target.value)}
      />
      {step === 'select' ? selectStep : confirmStep}
    </Panel>
  );
}
