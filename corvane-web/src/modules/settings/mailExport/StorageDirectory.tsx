/*
 * Shows a directory path in a tooltip trigger that keyboard focus can reach too, and shortens it
 * by letting the front part shrink before the last segment does.
 */
import { CorVaneTooltip, textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';

const Path = styled.span`
  display: flex;
  width: fit-content;
  max-width: 100%;

  > span {
    ${textEllipsisCss}
  }

  > :last-child {
    flex: none;
    max-width: 100%;
  }

  > span + :last-child {
    max-width: 75%;
  }
`;

/** A path that is truncated in the middle, so that the directory's own name stays readable. */
export function StorageDirectory({ directory }: { directory: string }) {
  // Takes the later of both separator kinds: "/data/mail/old" splits into "/data/mail" and "/old".
  // A path such as "/data", or one ending in a separator, stays whole.
  const cut = Math.max(directory.lastIndexOf('/'), directory.lastIndexOf('\\'));
  const hasFront = cut > 0 && cut < directory.length - 1;
  return (
    <CorVaneTooltip title={directory} trigger={['hover', 'focus']}>
      <Path role="note" tabIndex={0} aria-label={directory}>
        {hasFront && <span>{directory.slice(0, cut)}</span>}
        <span>{hasFront ? directory.slice(cut) : directory}</span>
      </Path>
    </CorVaneTooltip>
  );
}
