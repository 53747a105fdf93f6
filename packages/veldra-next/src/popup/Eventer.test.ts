/*
 * Checks that a running event keeps its list of listeners, and that one that throws doesn't stop
 * the rest.
 */
import { expect, it, vi } from 'vitest';
import { Eventer } from './Eventer.ts';

it('calls those who listen when the event begins, whatever they do', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const eventer = new Eventer();
  const calls: string[] = [];
  const late = () => calls.push('late');
  const last = () => calls.push('last');
  eventer.on('open', () => {
    eventer.on('open', late);
    eventer.off('open', last);
    throw new Error('broken');
  });
  const unsubscribe = eventer.on('open', last);
  eventer.emit('open');
  // `last` still runs although it was removed meanwhile, and `late` has to wait for the next
  // event.
  expect(calls).toEqual(['last']);
  expect(log).toHaveBeenCalledOnce();

  // Already removed by the first listener, so this changes nothing.
  unsubscribe();
  eventer.emit('open');
  expect(calls).toEqual(['last', 'late']);
  log.mockRestore();
});
