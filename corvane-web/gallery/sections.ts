import type { ComponentType } from 'react';

/** What a file in `sections/` exports: the section as a component named `Section`, and its title. */
type SectionModule = { title: string; Section: ComponentType };

const modules = import.meta.glob<SectionModule>('./sections/*.tsx', { eager: true });

/** Every section of the gallery, by title; its id is its file's name. */
export const sections = Object.entries(modules)
  .map(([path, module]) => ({ ...module, id: path.replace(/^.*\/|\.tsx$/g, '') }))
  .sort((a, b) => a.title.localeCompare(b.title));
