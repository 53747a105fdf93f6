import { LazyTooltipText } from 'corvane-component';
import { styled } from 'styled-components';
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

function highlight(text: string, keyword: string) {
  const literal = keyword.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  return text.split(new RegExp(`(${literal})`, 'i')).map((piece, position) =>
    position % 2 === 0 ? (
      piece
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the pieces have no identity.
      <span key={position} className="highlight">
        {piece}
      </span>
    ),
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
  const fullPath = [...pathSegments, name].join('/');
  return (
    <PickerButton
      role="menuitem"
      aria-label={fullPath}
      disabled={disabled}
      aria-disabled={disabled || undefined}
      style={{ contentVisibility: 'auto' }}
      onClick={() => onSelect(id)}
    >
      <FolderIcon folderId={id} />
      <Text placement="bottomLeft" renderTitle={() => fullPath}>
        {pathSegments.length > 0 && <Path>{highlight(shortenPath(pathSegments), keyword)}</Path>}
        {pathSegments.length > 0 && '/'}
        <PickerLabel>{highlight(name, keyword)}</PickerLabel>
      </Text>
    </PickerButton>
  );
}
