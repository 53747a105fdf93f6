/*
 * Lets the translation of a body hand its translated subject to a component elsewhere in the tree.
 * A run is started through one context and publishes into the provider's state, and readers get
 * the text through the other. Only the latest run for a subject may publish or withdraw.
 */
import { createContext, type ReactNode, use, useMemo, useState } from 'react';

export interface SubjectTranslationRun {
  sourceSubject: string;
  publish: (translatedSubject: string) => void;
  /** Withdraws the translation and ignores later publications. */
  end: () => void;
}

const TranslatedSubjectContext = createContext<{ translatedSubject?: string }>({});
/**
 * Kept apart from the text, so components that only start runs do not render again when a
 * translation is published.
 */
const StartRunContext = createContext<(() => SubjectTranslationRun) | undefined>(undefined);

/** Carries the translated subject from the body's translation to the subject line. */
export function MailSubjectTranslationProvider({
  sourceSubject = '',
  children,
}: {
  sourceSubject?: string;
  children: ReactNode;
}) {
  const [published, setPublished] = useState<{ sourceSubject: string; text: string }>();

  const startRun = useMemo(() => {
    let latest: SubjectTranslationRun | undefined;
    return () => {
      const run: SubjectTranslationRun = {
        sourceSubject,
        publish(translatedSubject) {
          const text = translatedSubject.trim();
          // Drops what comes from a replaced or ended run, and text that is blank or equal to the
          // source, which would show nothing new.
          if (run !== latest || !text || text === sourceSubject.trim()) return;
          setPublished({ sourceSubject, text });
        },
        end() {
          // A replaced run may be cancelled after its successor has started, and must not wipe the
          // successor's text.
          if (run !== latest) return;
          latest = undefined;
          setPublished(undefined);
        },
      };
      latest = run;
      return run;
    };
  }, [sourceSubject]);

  // The comparison hides the old text in the very render in which the subject changes, and also a
  // late publication for the previous subject.
  const translatedSubject = published?.sourceSubject === sourceSubject ? published.text : undefined;
  const value = useMemo(() => ({ translatedSubject }), [translatedSubject]);
  return (
    <StartRunContext value={startRun}>
      <TranslatedSubjectContext value={value}>{children}</TranslatedSubjectContext>
    </StartRunContext>
  );
}

export const useMailSubjectTranslation = () => use(TranslatedSubjectContext);

/** Undefined outside a provider. */
export const useStartSubjectTranslation = () => use(StartRunContext);
