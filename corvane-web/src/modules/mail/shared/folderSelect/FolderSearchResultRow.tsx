import { LazyTooltipText } from 'corvane-component';
import { styled } from 'styled-components';
import { highlightText } from '#web/components/text/highlightText.tsx';
import { PickerButton, PickerLabel } from '../pickerParts.ts';
import { FolderIcon } from './FolderIcon.tsx';
import { type FolderSearchResult, shortenPath } from './folderOptions.ts';

const Text = styled(LazyTooltipText)`
  display: flex;
  flex: 1;
  min-width: 0;
`;

const Path = styled(PickerLabel)`
  flex: 0 1 auto;
  max-width: 60%;
  opacity: 0.65;
`;

/** A folder's name after its parent's, with the full path in a tooltip. */
export function FolderPathText({
  name,
  pathSegments,
  keyword,
}: Pick<FolderSearchResult, 'name' | 'pathSegments'> & { keyword: string }) {
  return (
    <Text placement="bottomLeft" renderTitle={() => [...pathSegments, name].join('/')}>
      {pathSegments.length > 0 && (
        <Path>{highlightText(shortenPath(pathSegments), [keyword])}</Path>
      )}
      {pathSegments.length > 0 && '/'}
      <PickerLabel>{highlightText(name, [keyword])}</PickerLabel>
    </Text>
  );
}

export function FolderSearchResultRow({
  result: { id, name, pathSegments, disabled },
  keyword,
  onSelect,
}: {
  result: FolderSearchResult;
  keyword: string;
  onSelect: (id: string) => void;
}) {
  return (
    <PickerButton
      role="menuitem"
      aria-label={[...pathSegments, name].join('/')}
      disabled={disabled}
      aria-disabled={disabled || undefined}
      style={{ contentVisibility: 'auto' }}
      onClick={() => onSelect(id)}
    >
      <FolderIcon folderId={id} />
      <FolderPathText name={name} pathSegments={pathSegments} keyword={keyword} />
    </PickerButton>
  );
}
