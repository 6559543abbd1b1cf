interface StepHeadingProps {
  id?: string
  title: string
  children?: string | false
}

/** The question of a step, and a line that helps to answer it. */
export function StepHeading({ id, title, children }: StepHeadingProps) {
  return (
    <div>
      <h2 id={id} className="qu-display">
        {title}
      </h2>
      {children && <p className="mt-1 text-text-secondary">{children}</p>}
    </div>
  )
}
