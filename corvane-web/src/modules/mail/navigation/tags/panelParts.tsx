/*
 * Holds the frame and heading of the tag panels and the list of suggested smart tags. The list
 * draws what its caller has fetched: an error with a retry link, or one button per tag. The caller
 * decides which tags count as added and does the adding, while the list keeps track of whether an
 * addition is running.
 */
import { CheckOutlinedIcon, TagAIFilledIcon, useRunningFn } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { styled } from 'styled-components';
import { AiTrialIndicator } from '#web/components/index.ts';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { PickerButton, PickerHint, PickerLabel, pickerWidth } from '../../shared/pickerParts.ts';
import type { SuggestedSmartTag } from './smartTagRequests.ts';

/**
 * With border-box sizing, the extra 16px make up for 8px of padding on both sides, so the content
 * is exactly pickerWidth wide.
 */
export const Panel = styled.div`
  display: flex;
  flex-direction: column;
  box-sizing: border-box;
  width: ${pickerWidth + 16}px;
  max-height: min(440px, 70vh);
  padding: 8px;
`;

export const PanelTitle = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 6px;
  min-height: 28px;
  padding: 4px 8px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
  line-height: 16px;
`;

export interface SmartTagListProps {
  list: { tags: readonly SuggestedSmartTag[]; error?: BasicError; retry: () => unknown };
  isAdded: (tag: SuggestedSmartTag) => boolean;
  /**
   * The list counts as busy until this promise settles.
   */
  onAdd: (tag: SuggestedSmartTag) => Promise<unknown>;
}

/**
 * Added tags are marked with aria-disabled, which leaves the button focusable and clickable. The
 * click handler therefore has to check isAdded itself.
 */
export function SmartTagList({ list: { tags, error, retry }, isAdded, onAdd }: SmartTagListProps) {
  const { t } = useTranslation();
  // A host that asks before using AI offers it on trial.
  const isOnTrial = Boolean(useFeatureSet().confirmBeforeAi);
  // One flag covers the whole list: while one tag is being added, clicks on the others do nothing.
  const [isAdding, add] = useRunningFn(onAdd);
  // Without tags or an error even the heading is left out, which also covers the time before the
  // first answer. An error keeps the heading, so that the retry link has its context.
  if (tags.length === 0 && !error) return null;
  return (
    <>
      <PanelTitle style={{ marginTop: 4 }}>
        {t('mail.tag.smart.recommended')}
        {isOnTrial && <AiTrialIndicator placement="top" />}
      </PanelTitle>
      {error && (
        <PickerHint role="alert">
          {t('misctext.loadFailed')}{' '}
          <LinkButton onClick={() => retry()}>{t('misctext.retry')}</LinkButton>
        </PickerHint>
      )}
      {tags.map((tag) => (
        <PickerButton
          key={tag.title}
          title={tag.desc}
          aria-disabled={isAdded(tag)}
          onClick={() => isAdded(tag) || isAdding || void add(tag)}
        >
          <TagAIFilledIcon size={16} style={{ color: tag.color }} />
          <PickerLabel>{tag.title}</PickerLabel>
          {isAdded(tag) && (
            <CheckOutlinedIcon size={14} aria-label={t('mail.nav.favorite.added')} />
          )}
        </PickerButton>
      ))}
    </>
  );
}
