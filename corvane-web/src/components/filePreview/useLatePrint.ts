import type { PreviewOption } from 'corvane-component';
import { useCallback } from 'react';
import { useLateOpening } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

interface LatePrintOptions {
  /** Names the document in a toast. */
  name: string;
  /** What the preview shows. */
  option?: PreviewOption;
  showView: () => void;
}

/** Returns `startPrinting` for a `PreviewLayer`: the print dialog takes the keys of the whole window. */
export function useLatePrint({ name, option, showView }: LatePrintOptions) {
  const { t } = useTranslation();
  const startOpening = useLateOpening({ showView, shown: option });
  return useCallback(() => {
    const openWhenAwaited = startOpening();
    return (print: () => void) =>
      openWhenAwaited({
        name,
        actionTitle: t('misctext.print'),
        id: 'print',
        // The dialog blocks rendering, so let the page paint first.
        open: () => requestAnimationFrame(() => setTimeout(print)),
      });
  }, [t, name, startOpening]);
}
