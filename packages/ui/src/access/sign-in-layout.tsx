// The layout of the login page and the lock screen. Its dark half shows the names of the computer and the lab.
import { classes } from '@orvane/ui-kit';
import { type ReactNode, useContext } from 'react';
import { joinWithDots } from '../words/join-with-dots.ts';
import { BrandMark } from './brand-mark.tsx';
import { Clock } from './clock.tsx';
import { ThisComputerContext } from './this-computer.ts';

type SignInLayoutProps = {
  title: string;
  /**
   * `login` splits the window into a dark side and the form; `lock` puts the clock and a panel
   * side by side on a dark page.
   */
  variant?: 'login' | 'lock';
  /** Whether this computer is known to have no connection. */
  offline?: boolean;
  children: ReactNode;
};

/**
 * The details of the computer and the lab come from the context, so the pages pass only their
 * title and content. `offline` has an effect in the `login` variant alone.
 */
export function SignInLayout({ title, variant = 'login', offline = false, children }: SignInLayoutProps) {
  const { labName, logo, appVersion, computerName } = useContext(ThisComputerContext);
  // A missing version or computer name is passed on as an empty value instead of a half-finished
  // text such as `Computer undefined`. If the result is empty, no footer is drawn.
  const footer = joinWithDots(appVersion && `Orvane ${appVersion}`, computerName && `Computer ${computerName}`);
  // Made once for both variants, so each page has the same main heading wherever its form stands.
  const heading = <h1 className="font-title text-[1.75rem] leading-tight font-semibold">{title}</h1>;

  if (variant === 'lock') {
    return (
      <main className="flex min-h-screen flex-wrap content-center items-center justify-center gap-x-24 gap-y-12 bg-rail p-10 text-rail-ink">
        <div className="grid w-full max-w-[420px] gap-10">
          <LabMark logo={logo} labName={labName} className="max-h-32 max-w-[360px]" />
          <Clock size="lock" />
          <WhereLine computerName={computerName} labName={labName} />
          {footer && <Footer className="text-rail-muted">{footer}</Footer>}
        </div>
        <section className="grid w-full max-w-[400px] gap-5 rounded-panel bg-paper p-8 text-ink shadow-over">
          {heading}
          {children}
        </section>
      </main>
    );
  }
  // The dark side is hidden below a width of 900 px. From there down, the block at the top of
  // `main` shows the logo and the lab's name instead. Both are always rendered and the styles
  // choose between them, so the two limits, 899 and 900, must be changed together.
  return (
    <div className="flex min-h-screen">
      <aside className="flex w-[520px] shrink-0 flex-col justify-between gap-10 bg-rail p-14 text-rail-ink max-[899px]:hidden">
        <LabMark logo={logo} labName={labName} className="max-h-32 max-w-[360px]" />
        <div className="grid gap-6">
          <WhereLine computerName={computerName} labName={labName} />
          {offline && (
            <p className="flex gap-3 text-lead">
              <span aria-hidden="true" className="mt-1.5 size-2 shrink-0 rounded-full scheme-dark bg-soon" />
              Offline. People who have logged in on this computer before can still log in.
            </p>
          )}
        </div>
        <Clock size="side" />
      </aside>
      <main className="flex min-w-0 flex-1 flex-col items-center justify-center gap-8 bg-sheet p-10">
        <div className="flex flex-col items-center gap-4 min-[900px]:hidden">
          <LabMark logo={logo} labName={labName} className="max-h-24 max-w-80" />
          {labName && <p className="text-center text-lead font-semibold wrap-anywhere">{labName}</p>}
        </div>
        <section className="grid w-full max-w-[420px] gap-5">
          {heading}
          {children}
        </section>
        {footer && <Footer className="text-muted">{footer}</Footer>}
      </main>
    </div>
  );
}

/**
 * `className` limits the size of the logo image. It isn't used for the mark that stands in when
 * there is no logo.
 */
type LabMarkProps = { logo: string | undefined; labName: string | undefined; className: string };

/** The lab's logo. It is on a white background, because it was designed for paper. */
function LabMark({ logo, labName, className }: LabMarkProps) {
  if (!logo) return <BrandMark size="hero" />;
  return (
    <div className="w-fit scheme-light rounded-panel bg-paper p-4">
      <img src={logo} alt={labName ?? 'Logo'} className={classes('object-contain', className)} />
    </div>
  );
}

/**
 * The most important name gets the large type. With a computer name, the lab's name stands below
 * it in smaller type; without one, the lab's name takes the large type itself. If both are
 * missing, the block is empty.
 */
function WhereLine({ computerName, labName }: { computerName: string | undefined; labName: string | undefined }) {
  const large = 'font-title text-figure font-semibold wrap-anywhere';
  return (
    <div>
      {computerName && (
        <>
          <p className="text-small text-rail-muted">This computer</p>
          <p className={large}>{computerName}</p>
        </>
      )}
      {labName && <p className={computerName ? 'mt-1 text-lead wrap-anywhere' : large}>{labName}</p>}
    </div>
  );
}

/**
 * The caller gives the text colour, because the footer stands on a dark background on the lock
 * screen and on a light one on the login page.
 */
const Footer = ({ className, children }: { className: string; children: ReactNode }) => (
  <footer className={`text-small wrap-anywhere ${className}`}>{children}</footer>
);
