import { useLayoutEffect, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useDeletions } from './useDeletions.ts';

it('serves a press once, also when the page renders just as the deletion ends', async () => {
  const deletion = Promise.withResolvers<boolean>();
  const deleteTarget = vi.fn(() => deletion.promise);
  let renderAgain: (() => void) | undefined;
  function List() {
    const [pendingCount, setPendingCount] = useState(1);
    const [renderings, setRenderings] = useState(1);
    renderAgain = () => setRenderings(2);
    // Between a rendering and its effects.
    useLayoutEffect(() => {
      if (renderings === 2) deletion.resolve(true);
    }, [renderings]);
    useDeletions(pendingCount, deleteTarget, () => setPendingCount(0));
    return <output>{pendingCount}</output>;
  }
  const screen = await render(<List />);
  expect(deleteTarget).toHaveBeenCalledOnce();
  renderAgain?.();
  await expect.element(screen.getByRole('status')).toHaveTextContent('0');
  expect(deleteTarget).toHaveBeenCalledOnce();
});
