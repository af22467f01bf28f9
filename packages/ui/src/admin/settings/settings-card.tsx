/*
 * Gives the cards of the settings page one common frame: a title, the card's own content, and
 * below it an optional note and link.
 */
import { Button, Hint, Surface } from '@orvane/ui-kit';
import type { ReactNode } from 'react';

/** A link from a card of the settings page to a related screen. */
export type CardLink = { label: string; open: () => void };

type SettingsCardProps = { title: string; hint?: string; note?: string; link?: CardLink | undefined; children: ReactNode };

/**
 * The title also names the section and its hint for screen readers, so it should make sense by
 * itself. Hint, note and link take no space when absent.
 */
export function SettingsCard({ title, hint, note, link, children }: SettingsCardProps) {
  return (
    <Surface as="section" tone="paper" aria-label={title} className="mb-3 grid break-inside-avoid gap-3 p-4">
      <div className="flex items-center gap-2">
        <h2 className="text-lead font-semibold">{title}</h2>
        {hint && <Hint label={title}>{hint}</Hint>}
      </div>
      {children}
      {note && <p className="text-small text-muted">{note}</p>}
      {link && (
        <Button variant="text" size="xs" className="-mt-2 -ml-1 justify-self-start" onClick={link.open}>
          {link.label} ›
        </Button>
      )}
    </Surface>
  );
}
