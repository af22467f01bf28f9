import { Amount, Button, type ButtonVariant, Notice } from '../../src/index.ts';

const VARIANTS: ButtonVariant[] = ['default', 'primary', 'text', 'soft', 'danger', 'danger-filled', 'nav'];
const rupees = (paise: number) => `₹${(paise / 100).toFixed(2)}`;

export function Buttons() {
  return (
    <div className="m-6 grid gap-4 rounded-sheet border bg-sheet p-4">
      {(['md', 'sm', 'xs'] as const).map(size => (
        <div key={size} className="flex gap-2">
          {VARIANTS.map(variant => (
            <Button key={variant} variant={variant} size={size}>
              {variant}
            </Button>
          ))}
          <Button size={size} disabled>
            disabled
          </Button>
          <Button size={size} variant="primary" busy>
            Save
          </Button>
          <Button size={size} variant="primary" busy={false}>
            Save
          </Button>
        </div>
      ))}
      <Notice>Saved on this computer.</Notice>
      <Notice tone="problem">The amount is more than the balance.</Notice>
      <div className="w-40 rounded-sheet border bg-paper p-3 text-right grid">
        <Amount paise={1234500} format={rupees} />
        <Amount paise={1111100} format={rupees} />
        <Amount signed paise={-25000} format={rupees} />
        <Amount signed paise={25000} format={rupees} />
        <Amount signed paise={0} format={rupees} />
        <Amount signed struck paise={100} format={rupees} />
      </div>
      <p className="font-title text-title">Ayesha Rahman, 34 F ₹ 1111 8888</p>
      <p>
        1111 1111
        <br />
        8888 8888 ₹ ▲▼ ▸▾ ✓ ⋯ ‹ ›
      </p>
    </div>
  );
}
