import { ownValue } from '@orvane/domain';

/** For each flag code, how to fix the record. A flag is the server's warning that the record broke a rule. */
const FIXES: Readonly<Record<string, string>> = {
  ACTOR_NOT_PERMITTED:
    'The change was kept although its maker had lost the permission. Check it with them; undo it if it should not stand. Then mark this settled.',
  ACTOR_DEACTIVATED:
    'The change was kept although its maker had been deactivated. Check that it is correct; undo it if not. Then mark this settled.',
  PATIENT_INVOICE_NUMBER_TAKEN:
    'Two computers gave out the same number. Both invoices are kept: tell the patients apart by name, and check each computer’s invoice code. Then mark this settled.',
  PATIENT_INVOICE_NUMBER_INVALID:
    'The invoice number is not in the lab’s format. This usually means a computer has the wrong invoice code: fix it in Setup → Computers. Then mark this settled.',
  DISCOUNT_OVER_LIMIT:
    'The discount was given above the giver’s limit. Talk to them; if it should not stand, cancel the invoice and make a new one. Then mark this settled.',
  LAB_BUSINESS_DAY_MISMATCH:
    'The computer’s date or the lab’s time zone was wrong when this was saved, so it is counted on a different day. Check the computer’s clock. Then mark this settled.',
  TOTALS_MISMATCH:
    'The invoice was printed and charged with the computer’s total. Open it and check the items and discount; collect or refund the difference. Then mark this settled.',
  INVALID_DISCOUNT:
    'The discount is more than the items cost. Cancel the invoice and make a new one with the correct discount. Then mark this settled.',
  DISCOUNT_STATUS_MISMATCH:
    'The discount and its approval do not agree. Open the invoice and check what the patient was charged. Then mark this settled.',
  CLIENT_PAYS_DISCOUNT:
    'A client-paid invoice took a discount. Check the client’s rate covers it, or cancel the invoice and make a new one. Then mark this settled.',
  CLIENT_NEEDS_CLIENT:
    'The invoice is charged to a client but names none. Cancel it and make a new invoice for the client. Then mark this settled.',
  INVALID_AMOUNT:
    'A payment or refund of zero or less was recorded. Open the invoice and check its payments. Then mark this settled.',
  PATIENT_INVOICE_CANCELLED:
    'Money was taken on a cancelled invoice. Refund it, or move it to the correct invoice. Then mark this settled.',
  CLIENT_PAYS:
    'The patient paid on an invoice the client pays. Give the patient their money back, or charge the client less. Then mark this settled.',
  PATIENT_PAYMENT_EXCEEDS_BALANCE:
    'More was taken than was due, often two counters at once. Refund the amount over to the patient. Then mark this settled.',
  PATIENT_REFUND_EXCEEDS_PAID:
    'More was refunded than was paid. Check the drawer and the patient’s payments; take back what was over if you can. Then mark this settled.',
  PATIENT_REFUND_OVER_LIMIT:
    'A refund was given above the giver’s limit. Check it with them and with the drawer. Then mark this settled.',
  ALREADY_CANCELLED:
    'Two counters cancelled the same invoice. The first stands; nothing more to do but check it. Then mark this settled.',
  REASON_REQUIRED: 'The invoice was cancelled without a reason. Find out why and write it in the note. Then mark this settled.',
  EXPECTED_MISMATCH:
    'The computer expected a different amount in the drawer than the server. Recount the drawer and check the day’s cash entries. Then mark this settled.',
  VOID_ELSEWHERE:
    'A drawer entry was voided on another computer than its own. Check that drawer’s count. Then mark this settled.',
  UNKNOWN_PARAMETER:
    'Open the test. The value is kept, but the test has no such parameter: if it belongs to another test, enter it there. Then mark this settled.',
  DUPLICATE_PARAMETER:
    'Open the test and check which of the two values is correct. If the report shows the wrong one, correct it with Revise on the test’s row (an approver’s button). Then mark this settled.',
  NOT_A_NUMBER:
    'Open the test and enter a number in place of the text: Continue on its row while it is open, or Revise once released (an approver’s button). Then mark this settled.',
  NOT_AN_OPTION:
    'Open the test and choose one of the listed options: Continue on its row while it is open, or Revise once released (an approver’s button). Then mark this settled.',
  MARKS_MISMATCH:
    'Open the test and compare its value with the server’s figure. If the server is correct, enter its figure: Continue on its row while it is open, or Revise once released (an approver’s button). If the value was typed on purpose, say why in the note. Then mark this settled.',
  ORDER_EXISTS:
    'Two computers each opened the lab order for this invoice. Check its tests on the Worklist for work done twice. Then mark this settled.',
  NOT_RELEASED:
    'A report was handed over with results not yet released. Make sure the patient gets the released report. Then mark this settled.',
  LAB_RULE_BROKEN:
    'Open the test and look at its History for the step done out of order; correct it if the result is affected before marking this settled.',
  LAB_TWO_CHAINS: 'Open the test and use Choose which stands to keep one piece of work. Then mark this settled.',
  ALREADY_VOIDED:
    'Two people voided or corrected the same entry. If the day book now has it twice, void one. Then mark this settled.',
  PERIOD_INVALID:
    'The vendor invoice’s period does not read correct. Void it and enter it again with both dates, the earlier first. Then mark this settled.',
  NOT_AN_OUTLAB:
    'A statement period was entered for a vendor that is not an outlab. Void the entry and enter it again without the period. Then mark this settled.',
  CATEGORY_KIND:
    'The entry’s category is for the other kind (expense or income). Void it and enter it again under the right one. Then mark this settled.',
  VENDOR_REQUIRED: 'Paid to vendors, but no vendor is named. Void it and enter it again with the vendor. Then mark this settled.',
  VENDOR_NOT_ALLOWED: 'An income names a vendor. Void it and enter it again without one. Then mark this settled.',
  AMOUNT: 'An entry of zero or less was recorded. Void it and enter it again with the amount. Then mark this settled.',
  FUTURE_DAY:
    'The entry is for a later day than it was made. Void it and enter it again for the correct day. Then mark this settled.',
  DRAWER_NOT_CASH:
    'A drawer entry was paid by something other than cash. Void it and enter it again outside the drawer. Then mark this settled.',
  RECORD_MISSING:
    'This waits for a record from another computer. Make sure every computer has synced; if one is gone, ask your administrator. Then mark this settled.',
};

/** Returns how to fix a record that the server has flagged, or null if this version doesn't know the flag's code. */
export const flagFix = (code: string): string | null => ownValue(FIXES, code) ?? null;
