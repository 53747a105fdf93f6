import { useEffect } from 'react';

/** Ctrl+Alt+Shift+F9 opens the debug panel, which has data in development runs only. */
export function useOfflineCacheDebugShortcut(): void {
  useEffect(() => {
    async function handleKeyDown({ key, ctrlKey, altKey, shiftKey, repeat }: KeyboardEvent) {
      if (key !== 'F9' || !ctrlKey || !altKey || !shiftKey || repeat) return;
      (await import('./OfflineCacheDebugPanel.tsx')).openOfflineCacheDebugPanel();
    }
    window.addEventListener('keydown', handleKeyDown);
    return () => window.removeEventListener('keydown', handleKeyDown);
  }, []);
}
