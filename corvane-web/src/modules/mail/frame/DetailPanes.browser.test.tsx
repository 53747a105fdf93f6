import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { memo, Suspense, use, useInsertionEffect, useLayoutEffect, useRef } from 'react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { waitFor } from '../list/testing/renderMailTab.tsx';
import { DetailPanes } from './DetailPanes.tsx';

it('renders the next mail ahead, out of sight and without effects, and opens it as it is', async () => {
  const backend = await connectTestBackend();
  const from = { email: 'pilot@harbour.example' };
  const receive = (subject: string) =>
    backend.control.receiveMail({ email: sampleEmail, from, subject, body: '<p>Berths</p>' });
  const [first, next] = [await receive('One'), await receive('Two')];

  const events: string[] = [];
  const Probe = memo(({ id }: { id: string }) => {
    const element = useRef<HTMLParagraphElement>(null);
    events.push(`render ${id}`);
    useInsertionEffect(() => void events.push(`finish ${id}`), [id]);
    useLayoutEffect(() => {
      events.push(`${element.current?.isConnected ? 'show' : 'lose'} ${id}`);
      return () => void events.push(`hide ${id}`);
    }, [id]);
    return <p ref={element}>{id}</p>;
  });
  const renderProbe = (id: string) => <Probe id={id} />;
  const panes = (id: string, nextMailId: string) => (
    <DetailPanes
      id={id}
      nextMailId={nextMailId}
      maxLengthAhead={100}
      renderOpen={renderProbe}
      renderAhead={renderProbe}
    />
  );

  const { rerender } = await renderFeature(panes(first, next), { backend });
  await waitFor(() => events.at(-1)).toBe(`finish ${next}`);
  expect(events).not.toContain(`show ${next}`);
  expect(document.body.textContent).not.toContain(next);

  events.length = 0;
  rerender(panes(next, next));
  expect(events).toEqual([`hide ${first}`, `show ${next}`]);
  expect(document.body.textContent).toContain(next);
  expect(document.body.textContent).not.toContain(first);
});

it('waits for the code of its first pane', async () => {
  const { promise, resolve } = Promise.withResolvers<string>();
  const Late = () => <p>{use(promise)}</p>;
  await renderFeature(
    <Suspense>
      <DetailPanes id="1" maxLengthAhead={0} renderOpen={() => <Late />} renderAhead={() => null} />
    </Suspense>,
  );
  resolve('The mail');
  await expect.element(page.getByText('The mail')).toBeVisible();
});
