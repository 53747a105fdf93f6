/*
 * Shows a location as text in which web addresses can be clicked, by alternating slices of plain
 * text with links.
 */
import { detectLinks } from 'corvane-utils';
import { Fragment } from 'react';
import { useOpenForeignLink } from '#web/hooks/index.ts';

/** Invitations from other services often have their meeting's link here, and only here. */
export function LocationText({ text }: { text: string }) {
  const openForeignLink = useOpenForeignLink();
  // Links of other schemes stay plain text.
  const links = detectLinks(text).filter(({ url }) => /^https?:/i.test(url));
  // `ends[position]` is where the link before ends. One link of 20 characters at index 7 gives [0,
  // 27]: slice 0 to 7 comes before it, and the text from 27 on after it.
  const ends = [0, ...links.map(({ index, text }) => index + text.length)];
  return (
    <span>
      {links.map(({ index, url, ...link }, position) => (
        <Fragment key={index}>
          {text.slice(ends[position], index)}
          <a
            href={url}
            target="_blank"
            rel="noreferrer"
            onClick={(event) => {
              // The browser's own navigation is stopped, so a plain click goes through
              // `openForeignLink`.
              event.preventDefault();
              openForeignLink({ url });
            }}
          >
            {link.text}
          </a>
        </Fragment>
      ))}
      {text.slice(ends.at(-1))}
    </span>
  );
}
