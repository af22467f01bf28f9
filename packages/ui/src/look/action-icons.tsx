// The icons of action buttons. Screen readers ignore them, because each button has a name.

/** Creates an icon from an SVG path. Its coordinates are on a grid of 24 by 24 units. */
export const createIconComponent = (path: string) =>
  // biome-ignore lint/correctness/noComponentHookFactories: Each icon is made once, when the program loads.
  function ActionIcon() {
    return (
      <svg
        aria-hidden="true"
        viewBox="0 0 24 24"
        width="16"
        height="16"
        className="fill-none stroke-current stroke-[1.9]"
        strokeLinecap="round"
        strokeLinejoin="round"
      >
        <path d={path} />
      </svg>
    );
  };

/** An arrow pointing out of a box. */
export const OpenIcon = createIconComponent('M14 4h6v6M20 4l-9 9M18 14v4a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2h4');
/** A pencil. */
export const EditIcon = createIconComponent(
  'M4 20l1-4.5L16.5 4a1.8 1.8 0 0 1 2.5 0l1 1a1.8 1.8 0 0 1 0 2.5L8.5 19zM14.5 6l3.5 3.5',
);
/** A check mark (✓). */
export const ApproveIcon = createIconComponent('M5 12.5l4.5 4.5L19 7.5');
export const FlagIcon = createIconComponent('M5 21V4M5 5c5-3 9 3 14 0v9c-5 3-9-3-14 0');
/** A circle with a diagonal line. */
export const VoidIcon = createIconComponent('M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 1 0 0-17M6 6l12 12');
/** A percent sign. */
export const RatesIcon = createIconComponent(
  'M18.5 5.5l-13 13M7 4.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 1 0 0-5M17 14.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 1 0 0-5',
);
export const UpIcon = createIconComponent('M6 15l6-6 6 6');
export const DownIcon = createIconComponent('M6 9l6 6 6-6');
export const AddIcon = createIconComponent('M12 5v14M5 12h14');
/** A cross. */
export const RemoveIcon = createIconComponent('M6.5 6.5l11 11M17.5 6.5l-11 11');
/** An arrow pointing into a box. */
export const ChooseIcon = createIconComponent('M4 12h10M10 8l4 4-4 4M14 4h4a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2h-4');
/** A hash sign (#). */
export const CodeIcon = createIconComponent('M10 4L8 20M16 4l-2 16M4.5 9.5h16M3.5 14.5h16');
export const PowerIcon = createIconComponent('M12 3.5v8M7 6.5a8 8 0 1 0 10 0');
export const EyeIcon = createIconComponent(
  'M2.5 12C5 7.5 8.2 5.5 12 5.5s7 2 9.5 6.5c-2.5 4.5-5.7 6.5-9.5 6.5S5 16.5 2.5 12zM12 9a3 3 0 1 0 0 6 3 3 0 1 0 0-6',
);
export const SearchIcon = createIconComponent('M10.5 4a6.5 6.5 0 1 0 0 13 6.5 6.5 0 1 0 0-13M15.5 15.5L20 20');
export const TrashIcon = createIconComponent('M4 6.5h16M9 6.5V4h6v2.5M6 6.5l1 13.5h10l1-13.5M10 10.5v6M14 10.5v6');
export const CalendarIcon = createIconComponent('M5 6h14v14H5zM5 10.5h14M9 3.5V8M15 3.5V8');
