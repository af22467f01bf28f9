/*
 * Offers a list's export as CSV or Excel and, where allowed, its import in one menu, and lays out
 * a footer with a count beside such a menu.
 */
import { RowMenu } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { ListFormat } from './price-list.ts';

type ListFileMenuProps = {
  label: string;
  onExport: (format: ListFormat) => void;
  onImport: () => void;
  /**
   * If false, the import entry is left out of the menu instead of being disabled.
   */
  canImport: boolean;
};

export const ListFileMenu = ({ label, onExport, onImport, canImport }: ListFileMenuProps) => (
  <RowMenu
    label={label}
    text={label}
    items={[
      { label: 'Save as CSV', onSelect: () => onExport('csv') },
      { label: 'Save as Excel', onSelect: () => onExport('xlsx') },
      ...(canImport ? [{ label: 'Import a list…', onSelect: onImport }] : []),
    ]}
  />
);

export const ListFooter = ({ count, menu }: { count: string; menu: ReactNode }) => (
  <div className="flex items-center justify-between gap-2">
    <span>{count}</span>
    {menu}
  </div>
);
