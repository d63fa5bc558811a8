/** Everything by which a client leaves a trace: statements, writes to files, requests and answers. */
let stepsTaken = 0
let lastStep = Number.POSITIVE_INFINITY

/** Called before each step. The end comes without a warning, as when the system needs the memory. */
export function takeStep(): void {
  if (stepsTaken >= lastStep) {
    process.kill(process.pid, 'SIGKILL')
    for (;;);
  }
  stepsTaken += 1
}

export const countSteps = (): number => stepsTaken

export function dieAfter(steps: number | undefined): void {
  lastStep = stepsTaken + (steps ?? Number.POSITIVE_INFINITY)
}
