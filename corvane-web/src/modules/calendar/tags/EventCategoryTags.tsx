import { Dropdown, IconButton, TagsLOutlinedIcon } from 'corvane-component';
import type { ITagNavItem } from 'corvane-core-sdk';
import { useState } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { MailTagSelectV2, MailTags, useNavigation } from '#web/modules/mail/index.ts';

/** Lets an event's popover tell that a click in the tag menu is not a click outside. */
export const CALENDAR_TAG_POPUP_ATTRIBUTES = { 'data-calendar-tag-popup': 'true' };
const TRIGGER_TAG_STYLE = { padding: '0 4px 0 8px' };

/** The other tags are set by the service, according to where a mail came from. */
const isCalendarTag = (tag: ITagNavItem) => !tag.isSystem && !tag.isBeebox && !tag.isPopAccount;

interface EventCategoryProps {
  tagIds: readonly string[];
  onChangeTagIds: (tagIds: readonly string[]) => unknown;
}

export function useEventCategoryTags({ tagIds, onChangeTagIds }: EventCategoryProps) {
  const { tags, tagsIdMap } = useNavigation().navigationData;
  // Without the account's tags there is no telling which ids are of deleted ones.
  const writableTagIds =
    tags.length === 0 ? tagIds : tagIds.filter((id) => Object.hasOwn(tagsIdMap, id));
  return {
    writableTagIds,
    handleRemoveTag: (tagId: string) =>
      void onChangeTagIds(writableTagIds.filter((id) => id !== tagId)),
  };
}

export function EventCategorySelect(props: EventCategoryProps) {
  const { t } = useTranslation();
  const { writableTagIds } = useEventCategoryTags(props);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <Dropdown
      destroyOnHidden
      trigger={['click']}
      placement="bottomRight"
      open={isOpen}
      onOpenChange={setIsOpen}
      popupRender={() => (
        <MailTagSelectV2
          selectMode={{ mode: 'multiple' }}
          selectedTagIds={writableTagIds}
          tagFilter={isCalendarTag}
          showCreateTagEntry
          enableDeleteTag
          elevated
          popupDataAttributes={CALENDAR_TAG_POPUP_ATTRIBUTES}
          onSelect={(tagIds: readonly string[]) => void props.onChangeTagIds(tagIds)}
        />
      )}
    >
      <IconButton
        size={24}
        title={t('mail.navigate.mail.tags')}
        icon={<TagsLOutlinedIcon size={16} />}
        aria-expanded={isOpen}
      />
    </Dropdown>
  );
}

export function EventCategoryTags(props: EventCategoryProps) {
  const { writableTagIds, handleRemoveTag } = useEventCategoryTags(props);
  return (
    <MailTags
      isMultiLine
      prefix={<EventCategorySelect {...props} />}
      tagIds={writableTagIds}
      tagStyle={TRIGGER_TAG_STYLE}
      onRemoveTag={handleRemoveTag}
    />
  );
}
