"""What only the application's own tools use: whoever puts in tools of his own may have modules of any other name."""
