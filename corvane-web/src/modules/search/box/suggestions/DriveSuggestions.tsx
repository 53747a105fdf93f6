import { FolderLOutlinedIcon } from 'corvane-component';
import { NetDriveType } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { type CoreSDK, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { driveTabConfig } from '#web/modules/drive/index.ts';
import { FileIcon } from '../../mailViews.ts';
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

const driveType = NetDriveType.NetDisk;

/** Choosing a file shows the folder that holds it. */
export function DriveSuggestions({ query }: SuggestionTabProps) {
  const { t } = useTranslation();
  const owner = useUserSetting('email') ?? '';
  const findFiles = useCallback(
    ({ driveSDK }: CoreSDK, keyword: string) =>
      driveSDK.getNetDriveFileListRM({ owner, driveType, keyword, pageSize: 10 }),
    [owner],
  );
  const value = useKeywordModel(query, findFiles);
  const files = value?.entries ?? [];
  return (
    <TabView isEmpty={files.length === 0} isLoading={value?.isLoading ?? true} error={value?.error}>
      <SuggestionGroup label={t('search.tabs.Drive')}>
        {files.map(({ fileId, fileName, isDir, parentId, updateTime }) => (
          <Suggestion
            key={fileId}
            onChoose={() =>
              driveTabConfig.showTab({ state: { driveType, folderId: isDir ? fileId : parentId } })
            }
          >
            {isDir ? <FolderLOutlinedIcon size={20} /> : <FileIcon fileName={fileName} size={20} />}
            <MainText>
              <Marked text={fileName} keyword={query} />
            </MainText>
            <LesserText>{updateTime}</LesserText>
          </Suggestion>
        ))}
      </SuggestionGroup>
    </TabView>
  );
}
