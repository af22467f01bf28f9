/*
 * Two scenes drive the contact fields through `useContact`. One starts from a client with a phone
 * number and no email, and can save or discard; the other starts from null and shows only the
 * fields.
 */
import { Button } from '@orvane/ui-kit';
import { ContactSection } from '../../../src/records/contact-fields.tsx';
import { BUSINESS_CONTACT, PATIENT_INVOICE_DOCTOR_CONTACT, useContact } from '../../../src/records/use-contact.ts';
import type { Scene } from '../../scene.ts';

/**
 * Serves both as the starting value and as the argument of `contact.saved` when Save is pressed.
 */
const CLIENT = { phone: '98470 12345', email: null };

export const Client: Scene = {
  shows({ note }) {
    const contact = useContact(BUSINESS_CONTACT, CLIENT);
    return (
      <>
        <ContactSection contact={contact} />
        <div className="flex gap-2">
          <Button onClick={() => note('saved', contact.problem, contact.saved(CLIENT), contact.changed)}>Save</Button>
          <Button onClick={contact.reset}>Discard changes</Button>
        </div>
      </>
    );
  },
};

export const Doctor: Scene = {
  shows: () => <ContactSection contact={useContact(PATIENT_INVOICE_DOCTOR_CONTACT, null)} />,
};
