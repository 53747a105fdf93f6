import { detectLinks } from 'corvane-utils';
import { Fragment } from 'react';
import { useUserAgent } from '#web/hooks/index.ts';
import { TextLink } from './eventLayout.ts';

/** Invitations from other services often have their meeting's link here, and only here. */
export function LocationText({ text }: { text: string }) {
  const { openLinkExternal } = useUserAgent();
  const links = detectLinks(text).filter(({ url }) => /^https?:/i.test(url));
  const ends = [0, ...links.map(({ index, text }) => index + text.length)];
  return (
    <span>
      {links.map(({ index, url, ...link }, position) => (
        <Fragment key={index}>
          {text.slice(ends[position], index)}
          <TextLink onClick={() => openLinkExternal({ url })}>{link.text}</TextLink>
        </Fragment>
      ))}
      {text.slice(ends.at(-1))}
    </span>
  );
}
