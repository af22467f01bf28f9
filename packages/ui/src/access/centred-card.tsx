import type { ReactNode } from 'react';
import { BrandMark } from './brand-mark.tsx';

export const CENTRED = 'flex min-h-screen flex-col items-center justify-center gap-10 p-8';

const CARD =
  'grid w-full max-w-[520px] gap-3 rounded-panel bg-paper p-8 shadow-lifted' +
  ' [&_code]:block [&_code]:rounded-field [&_code]:bg-sheet [&_code]:px-3 [&_code]:py-2 [&_code]:font-mono [&_code]:text-small' +
  ' [&_code]:wrap-anywhere [&_code]:select-text [&_ul]:list-disc [&_ul]:pl-5';

/** The layout of all pages that are shown before the application opens, such as activation and errors. */
export function CentredCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <main className={CENTRED}>
      <BrandMark size="hero" />
      <section className={CARD}>
        <h1 className="font-title text-title font-semibold">{title}</h1>
        {children}
      </section>
    </main>
  );
}
