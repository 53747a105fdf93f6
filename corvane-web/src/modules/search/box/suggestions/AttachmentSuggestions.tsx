import { SearchOutlinedIcon } from 'corvane-component';
import type { FoundAttachment } from 'corvane-request-routes';
import type { CoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { FileIcon } from '../../mailViews.ts';
import { useKeywordSearch } from '../useKeywordSearch.ts';
import { useKeywordModel } from './suggestionHooks.ts';
import {
  LesserText,
  MainText,
  Marked,
  Suggestion,
  SuggestionGroup,
  type SuggestionTabProps,
  TabView,
} from './suggestionParts.tsx';

const findFiles = ({ mailSDK }: CoreSDK, keyword: string) =>
  mailSDK.attachmentQueryAttachmentListRM({ keyword, size: 10 });

export function AttachmentSuggestions({
  query,
  onPreview,
}: SuggestionTabProps & { onPreview: (item: FoundAttachment) => void }) {
  const { t } = useTranslation();
  const { searchAttachments } = useKeywordSearch();
  const value = useKeywordModel(query, findFiles);
  const files = value?.attachmentList ?? [];
  return (
    <TabView
      isEmpty={files.length === 0}
      isLoading={value?.isLoadingMore ?? true}
      error={value?.loadingMoreError}
    >
      <SuggestionGroup label={t('search.tabs.Attachment')}>
        {files.map((file) => (
          <Suggestion
            key={`${file.attachmentId}_${file.objectId}`}
            onChoose={() => onPreview(file)}
          >
            <FileIcon fileName={file.fileName} size={20} />
            <MainText>
              <Marked text={file.fileName} keyword={query} />
            </MainText>
            <LesserText>{file.message?.subject}</LesserText>
          </Suggestion>
        ))}
        {files.length > 0 && (
          <Suggestion onChoose={() => searchAttachments(query)}>
            <SearchOutlinedIcon size={20} />
            <MainText>{t('search.suggestion.allAttachments')}</MainText>
          </Suggestion>
        )}
      </SuggestionGroup>
    </TabView>
  );
}
