import { Notice } from '@orvane/ui-kit';

/** Says that the form for a new patient contains somebody typed earlier. `emptiedBy` is the button that empties the form. */
export const TypedEarlierNotice = ({ emptiedBy }: { emptiedBy: string }) => (
  <Notice>{`This patient was typed earlier. To add someone else, press ${emptiedBy} first.`}</Notice>
);
