/*
 * Draws the menu at the left edge from the groups the menu contains, with the lab's name and logo
 * on top and the flags button and the user's menu at the foot. Opening a group or the flags goes
 * through `steps.askToOpen`, while switching labs, setting a PIN and logging out are handed to the
 * callbacks in the props. The marked item is derived from `steps.place`, so it moves only when the
 * page has really changed.
 */
import type { LabChoice, SessionUser } from '@orvane/contracts';
import {
  ChoiceGroup,
  ChoiceMenu,
  CountBadge,
  Rail,
  RailButton,
  type ThemeChoice,
  UserMenu,
  useThemeChoice,
} from '@orvane/ui-kit';
import { useContext } from 'react';
import { WellPlateMark } from '../access/brand-mark.tsx';
import { ThisComputerContext } from '../access/this-computer.ts';
import { FLAGS, type Menu } from '../menu/menu.ts';
import type { GroupId } from '../menu/placements.ts';
import { getGroupBadgeCount } from './menu-counts.ts';
import { GROUP_ICONS, WarningIcon } from './menu-icons.tsx';
import type { FrameNews } from './use-frame-reads.ts';
import type { Steps } from './use-page-navigation.ts';

type ShellRailProps = {
  menu: Menu;
  steps: Steps;
  news: FrameNews;
  user: SessionUser;
  labs: readonly LabChoice[];
  /**
   * While this is null, the user's menu offers no choice of lab, and the brand falls back to this
   * computer's own lab name.
   */
  actingLabId: string | null;
  /**
   * True while the user works at another lab than this computer's own. The stored logo is then
   * replaced by the default mark.
   */
  away: boolean;
  onPickLab: (labId: string) => void;
  onSetPin: () => void;
  onLogout: () => void;
};

/** The main menu at the left edge, with the button "Flags" and the user's own menu at the bottom. */
export function ShellRail({ menu, steps, news, away, labs, actingLabId, ...person }: ShellRailProps) {
  const { place, askToOpen } = steps;
  // The flags are an entry inside a group. While they are open, no group is marked as active, so
  // that the flags button alone shows the current page.
  const flagsOpen = place?.entry.id === FLAGS;
  // The group is looked up because `askToOpen` needs it together with the entry. If no group
  // contains the flags, the button isn't shown.
  const flagsGroup = menu.groups.find(({ entries }) => entries.some(({ id }) => id === FLAGS));
  return (
    <Rail
      label="Areas"
      items={menu.groups.map(({ id, label }) => ({ id, label, icon: GROUP_ICONS[id], count: getGroupBadgeCount(id, news) }))}
      active={place && !flagsOpen ? place.group.id : null}
      onSelect={id => askToOpen({ group: id as GroupId })}
      brand={<LabBrand actingLab={labs.find(({ id }) => id === actingLabId)} away={away} />}
      foot={
        <>
          {flagsGroup && (
            <RailButton
              icon={
                <>
                  <WarningIcon />
                  {news.openFlags > 0 && <CountBadge count={news.openFlags} onIcon />}
                </>
              }
              aria-label={news.openFlags > 0 ? `Flags, ${news.openFlags}` : 'Flags'}
              aria-current={flagsOpen ? 'page' : undefined}
              onClick={() => askToOpen({ group: flagsGroup.id, entry: FLAGS })}
            >
              Flags
            </RailButton>
          )}
          <div className="grid justify-items-center py-3">
            <PersonMenu {...person} labs={labs} actingLabId={actingLabId} />
          </div>
        </>
      }
    />
  );
}

function LabBrand({ actingLab, away }: { actingLab: LabChoice | undefined; away: boolean }) {
  // Logo and name here belong to this computer, not to the lab the user is working at.
  const { logo, labName } = useContext(ThisComputerContext);
  // Prefers the lab being worked at. If `actingLabId` is null or not in `labs`, the computer's lab
  // name is used, and the fixed name only if that is missing too.
  const name = actingLab?.name ?? labName ?? 'Orvane';
  return (
    <div title={name} className="grid justify-items-center gap-1.5 px-0.5 pt-3 pb-2">
      {logo && !away ? (
        <img src={logo} alt="" className="max-h-10 max-w-14 scheme-light rounded-tag bg-paper object-contain p-1" />
      ) : (
        <WellPlateMark size={32} decorative />
      )}
      <span className="line-clamp-2 text-center text-tiny wrap-anywhere">{name}</span>
    </div>
  );
}

const THEMES: readonly { value: ThemeChoice; label: string }[] = [
  { value: 'system', label: 'As the system' },
  { value: 'light', label: 'Light' },
  { value: 'dark', label: 'Dark' },
];

/**
 * `ShellRail` collects the props it doesn't use itself in `person` and spreads them here. A new
 * prop for this menu must be added to this list as well as to `ShellRailProps`.
 */
type PersonMenuProps = Pick<ShellRailProps, 'user' | 'labs' | 'actingLabId' | 'onPickLab' | 'onSetPin' | 'onLogout'>;

/**
 * The choice of lab appears only with at least two labs and a known current one. Picking one just
 * calls `onPickLab`; the shown value changes when `actingLabId` does, so a failed switch leaves
 * the old lab selected.
 */
function PersonMenu({ user, labs, actingLabId, onSetPin, onLogout, onPickLab }: PersonMenuProps) {
  // The theme comes from this hook and not from the props, so changing it doesn't involve the
  // navigation.
  const { choice, setThemeChoice } = useThemeChoice();
  return (
    <UserMenu
      // If the user switches to another lab, this key changes, which closes the menu.
      key={actingLabId}
      compact
      name={user.name}
      detail={user.offline ? '(offline login)' : undefined}
      items={[
        { label: user.pinSet ? 'Change PIN' : 'Set a PIN', onSelect: onSetPin },
        { label: 'Log out', onSelect: onLogout },
      ]}
    >
      <ChoiceGroup legend="Theme" size="sm" value={choice} onChange={setThemeChoice} options={THEMES} />
      {labs.length > 1 && actingLabId !== null && (
        <div className="grid gap-1">
          <ChoiceMenu
            label="Working lab"
            value={actingLabId}
            onChange={onPickLab}
            options={labs.map(({ id, name }) => ({ value: id, label: name }))}
          />
          <p className="text-muted">Another lab is shown online only. This computer stays in its own lab.</p>
        </div>
      )}
    </UserMenu>
  );
}
