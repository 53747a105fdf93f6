/*
 * Shows a picture whose address is resolved against the account's API origin and carries a
 * timestamp, so that a refresh changes the URL and the browser fetches it again.
 */
import { useState } from 'react';
import { useAccountEndpoint } from '#web/hooks/index.ts';

const size = { width: 70, height: 32 };

/** Without `src`, the node only keeps the image's place. */
export function useVerificationImage({ src, alt }: { src: string | undefined; alt: string }) {
  const { apiOrigin } = useAccountEndpoint();
  const [timestamp, setTimestamp] = useState(Date.now);
  const url = src ? URL.parse(src, apiOrigin) : null;
  url?.searchParams.set('t', `${timestamp}`);
  return {
    verificationImageNode: url ? (
      <img src={url.href} alt={alt} {...size} />
    ) : (
      <span style={{ flex: 'none', ...size }} />
    ),
    // Adds one when the clock hasn't moved: at 1000, a second refresh gives 1001.
    refreshVerificationImage: () => setTimestamp((last) => Math.max(Date.now(), last + 1)),
  };
}
