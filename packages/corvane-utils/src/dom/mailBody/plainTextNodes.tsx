import type { ReactNode } from 'react';
import { convertTextToSegments } from '../../link/index.ts';
import { processMultipleWhiteSpacesCharacter } from '../../mailText/index.ts';

/** A plain text as display nodes, line by line. */
export function plainToReactNode(text: string): ReactNode[] {
  return joinLines(text, (line) => [processMultipleWhiteSpacesCharacter(line)]);
}

/** A plain text as display nodes, line by line, its mail and web addresses as links. */
export function plainTextToReactNodesWithLinks(
  text: string,
  disableSelection: boolean,
): ReactNode[] {
  const renderLine = createLineRenderer(disableSelection);
  return joinLines(text, renderLine);
}

/** One line of a plain text as display nodes, its mail and web addresses as links. */
export function renderLineWithLinks(line: string, disableSelection: boolean): ReactNode[] {
  return createLineRenderer(disableSelection)(line);
}

/** Numbers the keys of a link that comes again, since each key may stand only once in a text. */
function createLineRenderer(disableSelection: boolean): (line: string) => ReactNode[] {
  const timesSeen = new Map<string, number>();
  return (line) =>
    convertTextToSegments(processMultipleWhiteSpacesCharacter(line)).map((segment) => {
      if (segment.type === 'text') return segment.content;
      const { url, content } = segment;
      const key = `link-${url}-${content}`;
      const times = (timesSeen.get(key) ?? 0) + 1;
      timesSeen.set(key, times);
      return (
        <a
          key={times === 1 ? key : `${key}-${times}`}
          href={url}
          draggable={disableSelection ? false : undefined}
        >
          {content}
        </a>
      );
    });
}

function joinLines(text: string, renderLine: (line: string) => ReactNode[]): ReactNode[] {
  const nodes: ReactNode[] = [];
  for (const [lineNumber, line] of text.split(/\r\n|\r|\n/).entries()) {
    if (lineNumber > 0) nodes.push(<br key={`br-${lineNumber - 1}`} />);
    if (line !== '') for (const node of renderLine(line)) nodes.push(node);
  }
  return nodes;
}
