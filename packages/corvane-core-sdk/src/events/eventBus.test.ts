import { expect, it, vi } from 'vitest';
import { createEventBus } from './eventBus.ts';

it('delivers to the remaining listeners when one throws', () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const bus = createEventBus();
  const listener = vi.fn();
  bus.on('OtpRemove', () => {
    throw new Error('broken view');
  });
  bus.on('OtpRemove', listener);

  bus.emit('OtpRemove', { id: '1' });

  expect(listener).toHaveBeenCalledExactlyOnceWith({ id: '1' });
  logged.mockRestore();
});

it('lets a listener emit, subscribe and unsubscribe during a delivery', () => {
  const bus = createEventBus();
  const calls: string[] = [];
  const removed = () => calls.push('removed');
  bus.on('OtpRemove', () => {
    bus.emit('McpTokenCreate', {});
    bus.off('OtpRemove', removed);
    bus.on('OtpRemove', () => calls.push('added'));
  });
  bus.on('OtpRemove', removed);
  bus.subscribe({
    McpTokenCreate: () => calls.push('nested'),
    OtpRemove: () => calls.push('last'),
  });

  bus.emit('OtpRemove', { id: '1' });

  expect(calls).toEqual(['nested', 'last']);
});
