import { AddIcon, CorVaneInputMenuPanel } from 'corvane-component';
import type { ITagNavItem } from 'corvane-core-sdk';
import { foldText } from 'corvane-spec';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { css, styled } from 'styled-components';
import { RowsOnDemand } from '#web/components/RowsOnDemand.tsx';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  handlePickerKey,
  PickerButton,
  PickerHint,
  PickerLabel,
  PickerSearch,
  pickerWidth,
  useFocusWhenShown,
} from '../pickerParts.ts';
import { useNavigation } from '../useNavigation.ts';
import { OptionList } from './OptionList.tsx';
import { type TagMenuEntry, TagOptionRow } from './TagOptionRow.tsx';
import { isMultiple, type MailTagSelectProps } from './tagSelectProps.ts';
import { useTagCards } from './useTagCards.tsx';

const Panel = styled.div<{ $elevated?: boolean }>`
  position: relative;
  display: flex;
  box-sizing: border-box;
  width: ${pickerWidth}px;
  padding: ${({ $elevated }) => ($elevated ? 8 : 4)}px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  ${({ $elevated, theme }) =>
    $elevated &&
    css`
      background: ${theme.colorBackgroundElevated};
      box-shadow: ${theme.boxShadowM};
    `}

  &:has([role='dialog']) {
    min-height: 248px;
  }
`;

const Content = styled.div`
  display: flex;
  flex: 1;
  flex-direction: column;
  min-width: 0;

  &[inert] {
    opacity: 0;
  }
`;

const Footer = styled.div`
  margin-top: 4px;
  padding-top: 4px;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
`;

/** Picks one or several of the account's tags, and creates and deletes tags on the way. */
export function MailTagSelectV2(props: MailTagSelectProps) {
  const { selectedTagIds = [], indeterminateTagIds = [], tagFilter, tagMenuExtraAction } = props;
  const { t } = useTranslation();
  const { tags } = useNavigation().navigationData;
  const [typed, setTyped] = useState('');
  const [menuTagId, setMenuTagId] = useState<string>();
  const panel = useRef<HTMLDivElement>(null);
  const searchField = useRef<HTMLInputElement>(null);
  useFocusWhenShown(searchField, true);
  const { cardNode, showCard } = useTagCards(props, () => {
    // The field is inert until the card has gone.
    flushSync(() => setTyped(''));
    searchField.current?.focus();
  });

  const keyword = foldText(typed.trim());
  const offered = tags.filter(
    (tag) => !tag.isSystem && (tagFilter?.(tag) ?? true) && foldText(tag.name).includes(keyword),
  );

  function choose(tagId: string) {
    setMenuTagId(undefined);
    if (!isMultiple(props)) return props.onSelect(tagId);
    const others = selectedTagIds.filter((id) => id !== tagId);
    props.onSelect(selectedTagIds.includes(tagId) ? others : [...others, tagId]);
  }

  function getMenuEntries(tag: ITagNavItem): TagMenuEntry[] {
    const entries: TagMenuEntry[] = [];
    if (tagMenuExtraAction) {
      const { renderTitle, onClick } = tagMenuExtraAction;
      entries.push({ title: renderTitle(tag), onClick: () => onClick(tag) });
    }
    if (props.enableDeleteTag && !tag.isBeebox && !tag.isPopAccount) {
      const onClick = () => showCard({ type: 'delete', tag });
      entries.push({ title: t('mail.tag.select.delete'), onClick });
    }
    return entries;
  }

  return (
    <CorVaneInputMenuPanel>
      <Panel {...props.popupDataAttributes} ref={panel} $elevated={props.elevated}>
        <Content inert={Boolean(cardNode)} onKeyDown={handlePickerKey}>
          <PickerSearch
            ref={searchField}
            value={typed}
            aria-label={t('mail.tag.search')}
            placeholder={t('mail.tag.search')}
            onFocus={() => setMenuTagId(undefined)}
            onChange={({ target }) => setTyped(target.value)}
          />
          <OptionList>
            <RowsOnDemand
              rows={offered.map((tag) => (
                <TagOptionRow
                  key={tag.id}
                  tag={tag}
                  hasCheckbox={isMultiple(props)}
                  state={
                    selectedTagIds.includes(tag.id) ||
                    (indeterminateTagIds.includes(tag.id) && 'mixed')
                  }
                  menuEntries={getMenuEntries(tag)}
                  isMenuOpen={menuTagId === tag.id}
                  onMenuOpenChange={(isOpen) => setMenuTagId(isOpen ? tag.id : undefined)}
                  onChoose={() => choose(tag.id)}
                  getPopupContainer={() => panel.current ?? document.body}
                />
              ))}
            />
            {offered.length === 0 && (
              <PickerHint role="status">{t('mail.tag.select.empty')}</PickerHint>
            )}
          </OptionList>
          {props.showCreateTagEntry && (
            <Footer>
              <PickerButton
                onClick={() => {
                  setMenuTagId(undefined);
                  showCard({ type: 'create', name: typed.trim() });
                }}
              >
                <AddIcon size={16} />
                <PickerLabel>{t('mail.tag.create')}</PickerLabel>
              </PickerButton>
            </Footer>
          )}
        </Content>
        {cardNode}
      </Panel>
    </CorVaneInputMenuPanel>
  );
}
