/*
 * Centres a loading image in an element that assistive technology treats as a status.
 */
import { LoadingImage } from '#web/components/index.ts';

export function Loading() {
  return (
    <div role="status" style={{ padding: 48, textAlign: 'center' }}>
      <LoadingImage size={32} />
    </div>
  );
}
