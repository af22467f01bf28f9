const CARDS = [
  ['60%', '45%', '70%'],
  ['50%', '65%', '40%'],
];

/** A placeholder of grey bars, in the shape of a record that is still loading. */
export function RecordPlaceholder() {
  return (
    <div aria-hidden="true" className="grid animate-pulse gap-4 motion-reduce:animate-none">
      <div className="grid gap-2">
        <PlaceholderBar width="55%" tall />
        <PlaceholderBar width="35%" />
      </div>
      {CARDS.map(values => (
        <div key={values[0]} className="grid gap-3 rounded-sheet border bg-paper p-4">
          <PlaceholderBar width="30%" />
          {values.map(value => (
            <div key={value} className="grid grid-cols-[40%_1fr]">
              <PlaceholderBar width="70%" />
              <PlaceholderBar width={value} />
            </div>
          ))}
        </div>
      ))}
    </div>
  );
}

/** A grey bar in place of a text that is still loading. */
export function PlaceholderBar({ width, tall = false }: { width: string; tall?: boolean }) {
  return <span style={{ width }} className={`block rounded-tag bg-line ${tall ? 'h-4' : 'h-2.5'}`} />;
}
