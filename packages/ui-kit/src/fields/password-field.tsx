import { type ComponentProps, type KeyboardEvent, useId, useRef, useState } from 'react';
import { CONTROL_HEIGHT, FIELD_RADIUS, STACKED_LABEL } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';
import { skipForThisTab } from './skip-for-this-tab.ts';

export type PasswordFieldProps = Omit<ComponentProps<'input'>, 'type' | 'autoComplete' | 'spellCheck'> & {
  label: string;
  value: string;
  /**
   * Set this if the user types into another field next. Tab then skips the "Show password" button. Shift+Tab still reaches it.
   */
  isBeforeField?: boolean;
};

/** A password box that can show its text, and warns if Caps Lock is on. Both help the user to notice a mistyped password. */
export function PasswordField(props: PasswordFieldProps) {
  const { label, className, value, isBeforeField = false, onKeyDown, onKeyUp, onBlur, ...rest } = props;
  const ownId = useId();
  const id = rest.id ?? ownId;
  const [shown, setShown] = useState(false);
  const [capsLock, setCapsLock] = useState(false);
  const toggle = useRef<HTMLButtonElement>(null);
  // When a failed login clears the box, the next password is hidden again.
  if (shown && value === '') setShown(false);
  const readCapsLock = (event: KeyboardEvent) => setCapsLock(event.getModifierState('CapsLock'));
  return (
    <div className={className}>
      <label htmlFor={id} className={STACKED_LABEL}>
        {label}
      </label>
      <div
        className={classes(
          'flex items-stretch border border-edge bg-paper text-ink outline-accent has-[input:focus-visible]:outline-2 has-[input:focus-visible]:-outline-offset-1',
          CONTROL_HEIGHT.md,
          FIELD_RADIUS,
        )}
      >
        <input
          {...rest}
          id={id}
          type={shown ? 'text' : 'password'}
          value={value}
          autoComplete="off"
          spellCheck={false}
          className="min-w-0 flex-1 bg-transparent px-2.5 text-body outline-none"
          onKeyDown={event => {
            readCapsLock(event);
            if (isBeforeField && event.key === 'Tab' && !event.shiftKey && toggle.current) skipForThisTab(toggle.current);
            onKeyDown?.(event);
          }}
          onKeyUp={event => {
            readCapsLock(event);
            onKeyUp?.(event);
          }}
          onBlur={event => {
            setCapsLock(false);
            onBlur?.(event);
          }}
        />
        <button
          ref={toggle}
          type="button"
          aria-label="Show password"
          aria-pressed={shown}
          aria-controls={id}
          title="Show password"
          onClick={() => setShown(!shown)}
          onKeyDown={sendForm}
          className="grid w-9 place-items-center rounded-r-field text-muted hover:text-ink focus-visible:-outline-offset-2"
        >
          <Eye struck={shown} />
        </button>
      </div>
      {/* The element is always in the page, because screen readers announce only changes of an existing status. */}
      <p role="status" className="text-small font-semibold text-late">
        {capsLock && <span className="mt-1 block">Caps Lock is on.</span>}
      </p>
    </div>
  );
}

/**
 * Enter on the "Show password" button submits the form. A user who gets there by Tab wants to log in, not to reveal the password.
 */
function sendForm(event: KeyboardEvent<HTMLButtonElement>) {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  event.currentTarget.form?.requestSubmit();
}

function Eye({ struck }: { struck: boolean }) {
  return (
    <svg aria-hidden="true" viewBox="0 0 20 20" className="size-4.5 fill-none stroke-current stroke-[1.6]">
      <path d="M1.8 10C3.6 6.6 6.5 4.8 10 4.8S16.4 6.6 18.2 10C16.4 13.4 13.5 15.2 10 15.2S3.6 13.4 1.8 10Z" />
      <circle cx="10" cy="10" r="2.5" />
      {struck && <path d="M3.5 16.5 16.5 3.5" strokeLinecap="round" />}
    </svg>
  );
}
