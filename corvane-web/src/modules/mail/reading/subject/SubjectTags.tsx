/*
 * Shows the tags of a mail or conversation and lets the user change them. A click on the line or
 * its button opens the picker, which reports a complete selection. That selection is compared with
 * the current tags, and the difference goes to the SDK and to the AI tag log. The tags on display
 * come from the `tagList` prop, so a change shows once the parent passes a new list.
 */
import { TagsLOutlinedIcon } from 'corvane-component';
import type { MailItemType } from 'corvane-interface';
import { type MouseEvent, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useRecordAiTagLog } from '../../commands/useRecordAiTagLog.ts';
import { MailTags } from '../../shared/MailTags.tsx';
import { TagDropdown } from '../../shared/toolbar/TagDropdown.tsx';
import { HeaderActionButton } from '../header/HeaderActions.tsx';

/** Pressed like a button: a click leaves the focus in a mail that is being written in front. */
const Line = styled.div.attrs({ tabIndex: -1 })`
  position: relative;
  display: flex;
  flex: 0 1 auto;
  flex-wrap: wrap;
  align-items: center;
  gap: 4px;
  min-width: 0;
  min-height: 28px;
  outline: none;
  cursor: pointer;
  user-select: none;
`;

export interface TaggedItem {
  type: MailItemType;
  id: string;
  tagList: readonly string[];
}

/** The tags of a mail or conversation; a click on them opens the tag picker. */
export function SubjectTags({ type, id, tagList }: TaggedItem) {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const showError = useShowError();
  const recordAiTagLog = useRecordAiTagLog();
  const line = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);

  // Takes the whole new selection, not a single change. With tags 1 and 2 at present and 2 and 3
  // selected, 3 is added and 1 is removed.
  async function changeTags(tagIds: readonly string[]) {
    const tagAdd = tagIds.filter((tagId) => !tagList.includes(tagId));
    const tagRemove = tagList.filter((tagId) => !tagIds.includes(tagId));
    // An unchanged selection sends no request and logs nothing.
    if (tagAdd.length + tagRemove.length === 0) return;
    const ids = [id];
    const items = [{ id, tagList }];
    const result = await mailSDK.changeTag({ ids, tagAdd, tagRemove, type, items });
    if (result.isErr()) showError(result.value, 'mail.mark.tag.fail');
    recordAiTagLog({ operation: 'add', tagIds: tagAdd, ids, type });
    recordAiTagLog({ operation: 'remove', tagIds: tagRemove, ids, type });
  }

  // Clicks on the button bubble up to here after its own handler. Without the check, closing the
  // picker with the button would set the state to false and then straight back to true. Clicks
  // inside the picker bubble up through the React tree as well, even if it is rendered elsewhere
  // in the page.
  function openFromTag({ target }: MouseEvent) {
    if (target instanceof Element && !target.closest('button, .ant-dropdown')) setIsOpen(true);
  }

  return (
    <Line ref={line} onClick={openFromTag}>
      <MailTags tagIds={tagList} isMultiLine />
      <HeaderActionButton
        title={t('mail.tag.modify.action')}
        icon={<TagsLOutlinedIcon size={16} />}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      />
      {isOpen && (
        <TagDropdown
          cell={line}
          selectionKey={id}
          selectedTagIds={tagList}
          onSelect={(tagIds) => void changeTags(tagIds)}
          onClose={() => setIsOpen(false)}
        />
      )}
    </Line>
  );
}
