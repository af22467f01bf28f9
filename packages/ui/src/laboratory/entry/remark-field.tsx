import { REMARK_MAX } from '@orvane/domain';
import { ActionMessageArea, TextAreaField, type TextAreaFieldProps } from '@orvane/ui-kit';
import { useId } from 'react';

type RemarkFieldProps = Omit<TextAreaFieldProps, 'label' | 'value'> & { shortCode: string; value: string };

/**
 * The field for the remark on a test. While it has the focus, it says that patients read the remark. The browser cuts off a text
 * that doesn't fit, so the field also says when it is full.
 */
export function RemarkField({ shortCode, value, ...rest }: RemarkFieldProps) {
  const readerId = useId();
  const noteId = useId();
  // An emoji counts as two characters, and the browser never cuts through one. So a full text can be one character too short.
  const isFull = value.length >= REMARK_MAX - 1;
  return (
    <div className="group relative flex flex-col">
      <TextAreaField
        {...rest}
        label={`Remark for ${shortCode}`}
        rows={2}
        value={value}
        maxLength={REMARK_MAX}
        aria-describedby={isFull ? `${readerId} ${noteId}` : readerId}
      />
      <p id={readerId} className="invisible absolute top-0 right-0 text-small text-muted group-focus-within:visible">
        Printed on the patient’s report
      </p>
      <ActionMessageArea>
        {isFull && (
          <p id={noteId} role="status" className="text-small font-semibold text-warn">
            The remark is full: it holds {REMARK_MAX} characters. The end of a longer text is missing.
          </p>
        )}
      </ActionMessageArea>
    </div>
  );
}
